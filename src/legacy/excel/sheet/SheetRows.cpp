/*
 * Turns the stored cells of one sheet into row elements and hands each row to the caller as soon
 * as its cells are in it. A row gets its own settings first, then its cells, each with its place,
 * format, formula and value. Numbers, flags, errors, shared texts, texts of the cell's own and
 * results of formulas take different ways to the value. The maker remembers across rows which
 * shared formulas it has written, so one sheet has to go through one maker.
 */
#include "legacy/excel/sheet/SheetRows.h"

#include <unordered_set>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/x.h"
#include "legacy/excel/file/ElementMaker.h"
#include "legacy/excel/file/SheetCells.h"
#include "legacy/excel/formula/FormulaText.h"
#include "legacy/excel/looks/OldFormats.h"

namespace qox::Legacy {

namespace {

namespace x = XML::x;
namespace el = XML::x::el;
namespace tok = XML::tok;
using XML::Node;
using XML::Tree;

class RowMaker {
public:
  RowMaker(const OldWorkbook& workbook, const SheetIndex& sheet) : m_workbook(workbook), m_sheet(sheet) {}

  void MakeAll(const opc::Part::Take& take) {
    SheetCells cells(m_sheet);
    while (cells.Next(m_row)) {
      const Node& row = m_maker.Add(el::row, 1 + 2 * m_row.cells.size());
      WriteRow(row);
      for (const StoredCell& cell : m_row.cells) WriteCell(row, cell);
      take(row);
    }
  }

private:
  void WriteRow(const Node& row) {
    Tree& tree = m_maker.GetTree();
    tree.Set(row, x::Row::r, m_row.number + 1u);
    // A row without a record of its own gets its number and nothing else.
    if (m_row.format.empty()) return;
    constexpr uint16_t kUsualHeight = 0x8000;
    const ByteFields fields(m_row.format);
    const auto height = fields.Get<uint16_t>(6);
    const auto flags = fields.Get<uint32_t>(12);
    if (!(height & kUsualHeight)) tree.Set(row, x::Row::ht, height / 20.0);
    if (flags & 1 << 6) tree.Set(row, x::Row::customHeight, true);
    if (flags & 1 << 5) tree.Set(row, x::Row::hidden, true);
    if (flags & 1 << 7) {
      tree.Set(row, x::Row::customFormat, true);
      // The shift binds before the mask: flags of 0x000F0080 have bit 7 set and give format 15.
      tree.Set(row, x::Row::s, flags >> 16 & 0xFFF);
    }
    if (flags & 1 << 28) tree.Set(row, x::Row::thickTop, true);
    if (flags & 1 << 29) tree.Set(row, x::Row::thickBot, true);
  }

  void WriteCell(const Node& row, const StoredCell& cell) {
    Tree& tree = m_maker.GetTree();
    const Node& node = tree.Insert(row, el::c);
    tree.Set(node, x::Cell::r, GetColumnName(cell.column) + std::to_string(m_row.number + 1));
    if (cell.format) tree.Set(node, x::Cell::s, cell.format);
    // In the cell element the schema wants the formula before the value, so this comes ahead of
    // the branches that write one.
    if (cell.IsFormula()) PutFormula(tree.Insert(node, el::f), cell);
    if (cell.id == BiffId::shared_text) {
      ByteReader value(cell.value);
      return PutValue(node, tok::s, std::to_string(value.Read<uint32_t>()));
    }
    if (cell.id == BiffId::label || cell.id == BiffId::rich_label) return PutOwnText(node, cell);
    // Numeric results go on to GetValue below, like plain numbers.
    if (cell.IsFormula() && cell.GetResult() != StoredCell::e_number) return PutResult(node, cell);
    const CellValue value = GetValue(m_workbook, cell);
    if (cell.id == BiffId::flag_or_error)
      PutValue(node, value.text[0] == '#' ? tok::e : tok::b, value.text);
    else if (!value.text.empty())
      tree.SetText(tree.Insert(node, el::v), value.text);
  }

  void PutValue(const Node& cell, XML::Token type, StringRef text) {
    Tree& tree = m_maker.GetTree();
    tree.Set(cell, x::Cell::t, type);
    tree.SetText(tree.Insert(cell, el::v), text);
  }

  void PutResult(const Node& cell, const StoredCell& stored) {
    const StoredCell::Result result = stored.GetResult();
    if (result == StoredCell::e_flag || result == StoredCell::e_error)
      return PutValue(cell, result == StoredCell::e_flag ? tok::b : tok::e, GetValue(m_workbook, stored).text);
    PutValue(cell, tok::str, ToXstring(stored.GetResultText()));
  }

  void PutOwnText(const Node& cell, const StoredCell& stored) {
    ByteReader reader(stored.value);
    FormattedText text{ReadUnits(reader, reader.Read<uint16_t>()), {}};
    // A run takes 4 bytes, two numbers of 16 bits; a plain label has none, so nothing more is
    // read.
    for (size_t left = stored.id == BiffId::rich_label ? reader.ReadCount<uint16_t>(4) : 0; left > 0; --left) {
      const auto begin = reader.Read<uint16_t>();
      text.runs.push_back({begin, reader.Read<uint16_t>()});
    }
    Tree& tree = m_maker.GetTree();
    tree.Set(cell, x::Cell::t, tok::inlineStr);
    PutText(tree, tree.Insert(cell, el::is), m_workbook, text);
  }

  // A shared formula is written with the first cell that has it.
  void PutFormula(const Node& node, const StoredCell& cell) {
    // Bytes before the formula in each record; for a cell's own it is 8 of result, 2 of flags and
    // 4 unused, so 14.
    constexpr size_t kFormula = 14, kSharedFormula = 8, kArrayFormula = 12;
    Tree& tree = m_maker.GetTree();
    const OldCell here{m_row.number, cell.column};
    ByteReader reader(cell.value, kFormula);
    const OldFormula own = ReadFormula(reader);
    const std::optional<OldCell> home = FindFormulaHome(own);
    const Biff* record = home ? m_sheet.FindFormula(*home) : nullptr;
    // With no home, or no record there, the cell's own formula is all there is to write.
    if (!record) return tree.SetText(node, FormulaText(m_workbook, own, here));
    const bool is_shared = record->id == BiffId::shared_formula;
    ByteReader shared = record->Read(is_shared ? kSharedFormula : kArrayFormula);
    if (is_shared) {
      // Row and column of the home make the index: row 3 and column 1 give 3 << 8 | 1 = 769.
      const uint32_t number = uint32_t{home->row} << 8 | (home->column & kLastOldColumn);
      tree.Set(node, x::CellFormula::t, tok::shared);
      tree.Set(node, x::CellFormula::si, number);
      // Later cells of the group carry the index alone; insert tells by its second value whether
      // the number is new.
      if (!m_written.insert(number).second) return;
    } else {
      if (here != *home) return;
      ByteReader place = record->Read();
      OldArea area;
      // The commas keep the reads in the order of the record: both rows, then both columns.
      area.first.row = place.Read<uint16_t>(), area.last.row = place.Read<uint16_t>();
      area.first.column = place.Read<uint8_t>(), area.last.column = place.Read<uint8_t>();
      tree.Set(node, x::CellFormula::t, tok::array);
      tree.Set(node, x::CellFormula::ref, GetAreaName(area));
    }
    // Relative references are counted from the cell at hand: a row offset of -1 reads B3 in B4.
    tree.SetText(node, FormulaText(m_workbook, ReadFormula(shared), here));
  }

  const OldWorkbook& m_workbook;
  const SheetIndex& m_sheet;
  ElementMaker m_maker{{el::worksheet, el::sheetData}};
  StoredRow m_row;
  std::unordered_set<uint32_t> m_written;  // shared formulas
};

}  // namespace

void MakeRows(const OldWorkbook& workbook, const SheetIndex& sheet, const opc::Part::Take& take) {
  RowMaker(workbook, sheet).MakeAll(take);
}

}  // namespace qox::Legacy
