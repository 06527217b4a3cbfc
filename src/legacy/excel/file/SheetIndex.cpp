/*
 * Goes once through the records of a sheet and notes where things lie, without reading the values
 * of cells. The constructor does the work: runs of records of one row become pieces, objects
 * become one span, and shared formulas are kept by their cell. What is left goes into m_records by
 * its place. The other methods look things up in this and rely on the pieces being sorted by row.
 */
#include "legacy/excel/file/SheetIndex.h"

namespace qox::Legacy {

namespace {

constexpr bool IsCell(uint16_t id) {
  switch (id) {
    case BiffId::formula:
    case BiffId::old_formula:
    case BiffId::blank:
    case BiffId::number:
    case BiffId::label:
    case BiffId::rich_label:
    case BiffId::flag_or_error:
    case BiffId::rk_number:
    case BiffId::shared_text:
    case BiffId::rk_numbers:
    case BiffId::blanks:
      return true;
    default:
      return false;
  }
}

constexpr bool IsObject(uint16_t id) {
  return id == BiffId::drawing || id == BiffId::object || id == BiffId::text_object || id == BiffId::begin;
}

// Row 2, column 3 gives 0x00020003, so no two cells share a key.
constexpr uint32_t GetKey(OldCell cell) { return uint32_t{cell.row} << 16 | cell.column; }

}  // namespace

SheetIndex::SheetIndex(Bytes records) : m_stream(records), m_records(records) {
  BiffReader reader(m_stream);
  Biff record;
  reader.Next(record);
  bool is_own_view = false;
  size_t objects_begin = 0, objects_end = 0;
  for (size_t place = reader.Tell(); reader.Next(record) && record.id != BiffId::end; place = reader.Tell()) {
    // The reader moves past the nested part while `place` stays at its start, so the branch for
    // objects takes in the whole part.
    if (record.id == BiffId::begin) reader.SkipPart();
    if (IsCell(record.id) || record.id == BiffId::row) {
      AddCells(record, place, reader.Tell());
    } else if (record.id == BiffId::formula_text || record.id == BiffId::data_table) {
      // Names no row that is read here. It stays in the piece of the cell in front, so that both
      // are found together.
      if (!m_pieces.empty() && m_pieces.back().end == place) m_pieces.back().end = reader.Tell();
    } else if (record.id == BiffId::shared_formula || record.id == BiffId::array_formula) {
      // The key is the cell of the latest formula. If a second record comes for the same cell, the
      // first one stays.
      m_formulas.try_emplace(GetKey(m_last_formula), record);
      if (!m_pieces.empty() && m_pieces.back().end == place) m_pieces.back().end = reader.Tell();
    } else if (IsObject(record.id) || (record.id == BiffId::more && place == objects_end)) {
      // 0 means no object yet: the first record of the sheet lies in front, so no object can end
      // there.
      if (!objects_end) objects_begin = place;
      objects_end = reader.Tell();
    } else if (record.id == BiffId::more && !m_pieces.empty() && m_pieces.back().end == place) {
      m_pieces.back().end = reader.Tell();  // a long result of a formula
    } else if (record.id == BiffId::view_begin || record.id == BiffId::view_end) {
      is_own_view = record.id == BiffId::view_begin;
    } else if (!is_own_view) {
      m_records.Add(record.id, place);
    }
  }
  m_objects = m_stream.subspan(objects_begin, objects_end - objects_begin);
  const auto is_earlier = [](const Piece& a, const Piece& b) { return a.row < b.row; };
  // GetRowHeight needs rising rows for its search. The stable sort leaves pieces of one row in
  // file order.
  if (!std::ranges::is_sorted(m_pieces, is_earlier)) std::ranges::stable_sort(m_pieces, is_earlier);
}

void SheetIndex::AddCells(const Biff& record, size_t begin, size_t end) {
  const ByteFields fields(record.body);
  const auto row = fields.Get<uint16_t>(0), column = fields.Get<uint16_t>(2);
  if (record.id == BiffId::formula || record.id == BiffId::old_formula) m_last_formula = {row, column};
  if (record.id != BiffId::row) {
    size_t count = 1;
    // Row, first and last column take 6 bytes, a number 6 more: 18 bytes give 18 / 6 - 1 = 2
    // cells.
    if (record.id == BiffId::rk_numbers) count = std::max<size_t>(record.body.size(), 6) / 6 - 1;
    if (record.id == BiffId::blanks) count = std::max<size_t>(record.body.size(), 6) / 2 - 3;
    m_last_column = std::max<uint16_t>(m_last_column, std::min<size_t>(column + count, kLastOldColumn + 1) - 1);
  }
  // Bytes 100 to 120 and 120 to 134 of one row become one piece, 100 to 134. A gap or another row
  // starts a new one.
  if (!m_pieces.empty() && m_pieces.back().row == row && m_pieces.back().end == begin)
    m_pieces.back().end = static_cast<uint32_t>(end);
  else
    m_pieces.push_back({row, static_cast<uint32_t>(begin), static_cast<uint32_t>(end)});
}

double SheetIndex::GetRowHeight(uint16_t row) const {
  constexpr uint16_t kUsualHeight = 255, kIsUsual = 0x8000;
  constexpr double kTwips = 20;
  const Bytes usual = m_records.GetLast(BiffId::default_row);
  uint16_t height = usual.empty() ? kUsualHeight : ByteFields(usual).Get<uint16_t>(2);
  for (const Piece& piece : std::ranges::equal_range(m_pieces, row, {}, &Piece::row)) {
    Biff record;
    // Heights are twentieths of a point: 300 gives 15, the 255 used without any record 12.75. With
    // the top bit set the usual height stays.
    for (BiffReader reader(GetPiece(piece)); reader.Next(record);)
      if (const auto own = record.Read(6).Read<uint16_t>(); record.id == BiffId::row && !(own & kIsUsual)) height = own;
  }
  return height / kTwips;
}

const Biff* SheetIndex::FindFormula(OldCell home) const {
  const auto formula = m_formulas.find(GetKey(home));
  return formula == m_formulas.end() ? nullptr : &formula->second;
}

}  // namespace qox::Legacy
