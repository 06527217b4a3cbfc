/*
 * Gathers the stored cells of a sheet row by row and turns them into text. SheetCells walks over
 * the pieces that SheetIndex lists, Read adds each to the StoredRow, and Sort puts the row's cells
 * in order. Cells keep views of their raw bytes; GetValue decodes them only when asked, with the
 * shared texts of the workbook where needed.
 */
#include "legacy/excel/file/SheetCells.h"

#include <cmath>

#include "legacy/excel/file/OldValues.h"

namespace qox::Legacy {

namespace {

constexpr size_t kValue = 6;  // where it begins

void Add(StoredRow& row, uint32_t column, uint16_t format, uint16_t id, Bytes value) {
  // The column comes in 32 bits so that counting up in AddSeveral can't wrap round to a valid one;
  // those past 255 are dropped.
  if (column <= kLastOldColumn) row.cells.push_back({static_cast<uint16_t>(column), format, id, value});
}

void AddSeveral(StoredRow& row, const Biff& record) {
  const bool has_numbers = record.id == BiffId::rk_numbers;
  const size_t size = has_numbers ? 6 : 2;
  ByteReader reader = record.Read(2);
  uint32_t column = reader.Read<uint16_t>();
  // The 2 bytes at the end are no cell: 20 bytes left give (20 - 2) / 6 = 3 numbers. The max keeps
  // a short record from underflowing.
  for (size_t left = (std::max<size_t>(reader.GetLeft(), 2) - 2) / size; left > 0; --left, ++column) {
    const auto format = reader.Read<uint16_t>();
    Add(row, column, format, has_numbers ? BiffId::rk_number : BiffId::blank, reader.ReadBytes(size - 2));
  }
}

void Read(Bytes records, StoredRow& row) {
  Biff record;
  size_t text_end = 0;
  for (BiffReader reader(records); reader.Next(record);) switch (record.id) {
      case BiffId::row:
        row.format = record.body;
        break;
      case BiffId::rk_numbers:
      case BiffId::blanks:
        AddSeveral(row, record);
        break;
      case BiffId::formula_text:
        if (!row.cells.empty()) row.cells.back().text = record.body;
        text_end = reader.Tell();
        break;
      case BiffId::more:
        // From the end of the text to the end of this record, heads included, so each further
        // `more` widens the same stretch and GetResultText can walk it as records.
        if (!row.cells.empty()) row.cells.back().more_text = records.subspan(text_end, reader.Tell() - text_end);
        break;
      // Without these cases the default would take them for cells.
      case BiffId::shared_formula:
      case BiffId::array_formula:
      case BiffId::data_table:
        break;
      default:
        Add(row, record.Read(2).Read<uint16_t>(), record.Read(4).Read<uint16_t>(), record.id,
            record.body.subspan(std::min(kValue, record.body.size())));
    }
}

// Of several records for one cell the last one counts.
void Sort(std::vector<StoredCell>& cells) {
  const auto is_in_disorder = [](const StoredCell& a, const StoredCell& b) { return a.column >= b.column; };
  if (std::ranges::adjacent_find(cells, is_in_disorder) == cells.end()) return;
  // Columns 3, 5, 3 become 3, 3, 5 with the later 3 second. Going backwards, unique keeps that one
  // and gathers the kept cells at the end, so the front is erased.
  std::ranges::stable_sort(cells, {}, &StoredCell::column);
  const auto kept = std::unique(cells.rbegin(), cells.rend(),
                                [](const StoredCell& a, const StoredCell& b) { return a.column == b.column; });
  cells.erase(cells.begin(), kept.base());
}

std::string GetNumber(double number) { return std::isfinite(number) ? WriteNumber(number) : std::string(); }

std::string GetFlagOrError(uint8_t code, bool is_error) {
  return is_error ? GetErrorName(code).ToStdString() : code ? "1" : "0";
}

}  // namespace

StoredCell::Result StoredCell::GetResult() const {
  constexpr uint16_t kNoNumber = 0xFFFF;
  const ByteFields result(value);
  // As the top 16 bits of a double, 0xFFFF would make a NaN, so it can mark other results. Their
  // kind is in byte 0; values above e_empty count as e_empty.
  return result.Get<uint16_t>(6) == kNoNumber ? static_cast<Result>(std::min<uint8_t>(result.Get<uint8_t>(0), e_empty))
                                              : e_number;
}

std::u16string StoredCell::GetResultText() const {
  ByteReader first(text);
  const size_t count = first.Read<uint16_t>();
  std::u16string units = ReadUnits(first, count);
  Biff record;
  // Each further record starts with its own flags, so the width of characters may change between
  // them.
  for (BiffReader reader(more_text); units.size() < count && reader.Next(record);) {
    ByteReader next = record.Read();
    units += ReadUnits(next, count - units.size());
  }
  return units;
}

CellValue GetValue(const OldWorkbook& workbook, const StoredCell& cell) {
  ByteReader value(cell.value);
  switch (cell.id) {
    case BiffId::rk_number:
      return {GetNumber(ReadShortNumber(value.Read<uint32_t>())), true};
    case BiffId::number:
      return {GetNumber(value.Read<double>()), true};
    case BiffId::shared_text:
      return {ToUtf8(workbook.GetTexts().Get(value.Read<uint32_t>()).units)};
    case BiffId::flag_or_error: {
      const auto code = value.Read<uint8_t>();
      return {GetFlagOrError(code, value.Read<uint8_t>())};
    }
    case BiffId::label:
    case BiffId::rich_label:
      return {ReadLongText(value)};
    case BiffId::formula:
    case BiffId::old_formula: {
      const StoredCell::Result result = cell.GetResult();
      if (result == StoredCell::e_number) return {GetNumber(value.Read<double>()), true};
      if (result == StoredCell::e_text || result == StoredCell::e_empty) return {ToUtf8(cell.GetResultText())};
      return {GetFlagOrError(value.Peek<uint8_t>(2), result == StoredCell::e_error)};
    }
    default:
      return {};
  }
}

// Starts at the first piece whose row is `first_row` or later, which needs pieces in the order of
// their rows.
SheetCells::SheetCells(const SheetIndex& sheet, uint16_t first_row)
    : m_sheet(sheet),
      m_next(static_cast<size_t>(std::ranges::lower_bound(sheet.GetPieces(), first_row, {}, &SheetIndex::Piece::row) -
                                 sheet.GetPieces().begin())) {}

bool SheetCells::Next(StoredRow& row) {
  const std::vector<SheetIndex::Piece>& pieces = m_sheet.GetPieces();
  if (m_next >= pieces.size()) return false;
  row.number = pieces[m_next].row;
  row.format = {};
  row.cells.clear();
  for (; m_next < pieces.size() && pieces[m_next].row == row.number; ++m_next)
    Read(m_sheet.GetPiece(pieces[m_next]), row);
  // Only after all pieces of the row, as one column may come in two of them.
  Sort(row.cells);
  return true;
}

}  // namespace qox::Legacy
