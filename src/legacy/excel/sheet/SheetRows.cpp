#include "legacy/excel/sheet/SheetRows.h"

#include <unordered_set>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/x.h"
#include "legacy/excel/file/ElementMaker.h"
#include "legacy/excel/file/OldValues.h"
#include "legacy/excel/formula/FormulaText.h"
#include "legacy/excel/looks/OldFormats.h"

namespace qox::Legacy {

namespace {

namespace x = XML::x;
namespace el = XML::x::el;
namespace tok = XML::tok;
using XML::Node;
using XML::Tree;

constexpr size_t kValue = 6;  // where it begins

struct StoredCell {
  uint16_t column, format;
  uint16_t id;  // of its record; of several numbers each counts as one
  Bytes value;
  Bytes text = {};  // the result of a formula
};

class RowMaker {
public:
  RowMaker(const OldWorkbook& workbook, const SheetIndex& sheet) : m_workbook(workbook), m_sheet(sheet) {}

  void MakeAll(const opc::Part::Take& take) {
    const std::vector<SheetIndex::Piece>& pieces = m_sheet.GetPieces();
    for (size_t i = 0; i < pieces.size();) {
      m_row = pieces[i].row;
      m_format = {};
      m_cells.clear();
      for (; i < pieces.size() && pieces[i].row == m_row; ++i) Read(m_sheet.GetPiece(pieces[i]));
      SortCells();
      const Node& row = m_maker.Add(el::row, 1 + 2 * m_cells.size());
      WriteRow(row);
      for (const StoredCell& cell : m_cells) WriteCell(row, cell);
      take(row);
    }
  }

private:
  void Read(Bytes records) {
    Biff record;
    for (BiffReader reader(records); reader.Next(record);) {
      if (record.id == BiffId::row)
        m_format = record.body;
      else if (record.id == BiffId::rk_numbers || record.id == BiffId::blanks)
        ReadSeveral(record);
      else if (record.id == BiffId::formula_text && !m_cells.empty())
        m_cells.back().text = record.body;
      else if (record.id != BiffId::shared_formula && record.id != BiffId::array_formula)
        Add(record.Read(2).Read<uint16_t>(), record.Read(4).Read<uint16_t>(), record.id,
            record.body.subspan(std::min(kValue, record.body.size())));
    }
  }

  void ReadSeveral(const Biff& record) {
    const bool has_numbers = record.id == BiffId::rk_numbers;
    const size_t size = has_numbers ? 6 : 2;
    ByteReader reader = record.Read(2);
    uint32_t column = reader.Read<uint16_t>();
    for (size_t left = (std::max<size_t>(reader.GetLeft(), 2) - 2) / size; left > 0; --left, ++column) {
      const auto format = reader.Read<uint16_t>();
      Add(column, format, has_numbers ? BiffId::rk_number : BiffId::blank, reader.ReadBytes(size - 2));
    }
  }

  void Add(uint32_t column, uint16_t format, uint16_t id, Bytes value) {
    if (column <= kLastOldColumn) m_cells.push_back({static_cast<uint16_t>(column), format, id, value});
  }

  // Of several records for one cell the last one counts.
  void SortCells() {
    const auto is_in_order = [](const StoredCell& a, const StoredCell& b) { return a.column >= b.column; };
    if (std::ranges::adjacent_find(m_cells, is_in_order) == m_cells.end()) return;
    std::ranges::stable_sort(m_cells, {}, &StoredCell::column);
    const auto kept = std::unique(m_cells.rbegin(), m_cells.rend(),
                                  [](const StoredCell& a, const StoredCell& b) { return a.column == b.column; });
    m_cells.erase(m_cells.begin(), kept.base());
  }

  void WriteRow(const Node& row) {
    Tree& tree = m_maker.GetTree();
    tree.Set(row, x::Row::r, m_row + 1u);
    if (m_format.empty()) return;
    constexpr uint16_t kUsualHeight = 0x8000;
    const ByteFields fields(m_format);
    const auto height = fields.Get<uint16_t>(6);
    const auto flags = fields.Get<uint32_t>(12);
    if (!(height & kUsualHeight)) tree.Set(row, x::Row::ht, height / 20.0);
    if (flags & 1 << 6) tree.Set(row, x::Row::customHeight, true);
    if (flags & 1 << 5) tree.Set(row, x::Row::hidden, true);
    if (flags & 1 << 7) {
      tree.Set(row, x::Row::customFormat, true);
      tree.Set(row, x::Row::s, flags >> 16 & 0xFFF);
    }
    if (flags & 1 << 28) tree.Set(row, x::Row::thickTop, true);
    if (flags & 1 << 29) tree.Set(row, x::Row::thickBot, true);
  }

  void WriteCell(const Node& row, const StoredCell& cell) {
    Tree& tree = m_maker.GetTree();
    const Node& node = tree.Insert(row, el::c);
    tree.Set(node, x::Cell::r, GetColumnName(cell.column) + std::to_string(m_row + 1));
    if (cell.format) tree.Set(node, x::Cell::s, cell.format);
    ByteReader value(cell.value);
    switch (cell.id) {
      case BiffId::rk_number:
        return PutNumber(node, ReadShortNumber(value.Read<uint32_t>()));
      case BiffId::number:
        return PutNumber(node, value.Read<double>());
      case BiffId::shared_text:
        return PutValue(node, tok::s, std::to_string(value.Read<uint32_t>()));
      case BiffId::flag_or_error: {
        const auto code = value.Read<uint8_t>();
        return PutFlagOrError(node, code, value.Read<uint8_t>());
      }
      case BiffId::label:
      case BiffId::rich_label:
        return PutOwnText(node, value, cell.id == BiffId::rich_label);
      case BiffId::formula:
      case BiffId::old_formula:
        return PutFormula(node, cell);
      default:
        break;
    }
  }

  void PutValue(const Node& cell, XML::Token type, StringRef text) {
    Tree& tree = m_maker.GetTree();
    tree.Set(cell, x::Cell::t, type);
    tree.SetText(tree.Insert(cell, el::v), text);
  }
  void PutNumber(const Node& cell, double number) {
    Tree& tree = m_maker.GetTree();
    if (std::isfinite(number)) tree.SetText(tree.Insert(cell, el::v), WriteNumber(number));
  }
  void PutFlagOrError(const Node& cell, uint8_t code, bool is_error) {
    if (is_error)
      PutValue(cell, tok::e, GetErrorName(code));
    else
      PutValue(cell, tok::b, code ? "1" : "0");
  }

  void PutOwnText(const Node& cell, ByteReader& reader, bool has_formats) {
    FormattedText text{ReadUnits(reader, reader.Read<uint16_t>()), {}};
    for (size_t left = has_formats ? reader.ReadCount<uint16_t>(4) : 0; left > 0; --left) {
      const auto begin = reader.Read<uint16_t>();
      text.runs.push_back({begin, reader.Read<uint16_t>()});
    }
    Tree& tree = m_maker.GetTree();
    tree.Set(cell, x::Cell::t, tok::inlineStr);
    PutText(tree, tree.Insert(cell, el::is), m_workbook, text);
  }

  void PutFormula(const Node& cell, const StoredCell& stored) {
    constexpr uint16_t kNoNumber = 0xFFFF;
    enum Result : uint8_t { e_text, e_flag, e_error, e_empty };
    Tree& tree = m_maker.GetTree();
    const ByteFields result(stored.value);
    PutFormulaText(tree.Insert(cell, el::f), stored);
    if (result.Get<uint16_t>(6) != kNoNumber) return PutNumber(cell, result.Get<double>(0));
    const auto kind = result.Get<uint8_t>(0);
    if (kind == e_flag || kind == e_error) return PutFlagOrError(cell, result.Get<uint8_t>(2), kind == e_error);
    ByteReader text(stored.text);
    if (kind == e_text || kind == e_empty)
      PutValue(cell, tok::str, stored.text.empty() ? "" : ToXstring(ReadUnits(text, text.Read<uint16_t>())));
  }

  // A shared formula is written with the first cell that has it.
  void PutFormulaText(const Node& node, const StoredCell& cell) {
    constexpr size_t kFormula = 14, kSharedFormula = 8, kArrayFormula = 12;
    Tree& tree = m_maker.GetTree();
    const OldCell here{m_row, cell.column};
    ByteReader reader(cell.value, kFormula);
    const OldFormula own = ReadFormula(reader);
    const std::optional<OldCell> home = FindFormulaHome(own);
    const Biff* record = home ? m_sheet.FindFormula(*home) : nullptr;
    if (!record) return tree.SetText(node, FormulaText(m_workbook, own, here));
    const bool is_shared = record->id == BiffId::shared_formula;
    ByteReader shared = record->Read(is_shared ? kSharedFormula : kArrayFormula);
    if (is_shared) {
      const uint32_t number = uint32_t{home->row} << 8 | (home->column & kLastOldColumn);
      tree.Set(node, x::CellFormula::t, tok::shared);
      tree.Set(node, x::CellFormula::si, number);
      if (!m_written.insert(number).second) return;
    } else {
      if (here != *home) return;
      ByteReader place = record->Read();
      OldArea area;
      area.first.row = place.Read<uint16_t>(), area.last.row = place.Read<uint16_t>();
      area.first.column = place.Read<uint8_t>(), area.last.column = place.Read<uint8_t>();
      tree.Set(node, x::CellFormula::t, tok::array);
      tree.Set(node, x::CellFormula::ref, GetAreaName(area));
    }
    tree.SetText(node, FormulaText(m_workbook, ReadFormula(shared), here));
  }

  const OldWorkbook& m_workbook;
  const SheetIndex& m_sheet;
  ElementMaker m_maker{{el::worksheet, el::sheetData}};
  uint16_t m_row = 0;
  Bytes m_format;
  std::vector<StoredCell> m_cells;
  std::unordered_set<uint32_t> m_written;  // shared formulas
};

}  // namespace

void MakeRows(const OldWorkbook& workbook, const SheetIndex& sheet, const opc::Part::Take& take) {
  RowMaker(workbook, sheet).MakeAll(take);
}

}  // namespace qox::Legacy
