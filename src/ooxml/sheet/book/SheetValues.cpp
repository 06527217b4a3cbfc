/*
 * Gives formulas the values of a sheet's cells, from the file where it has them and by evaluation
 * where it has none. Get keeps a ComputedCell for each stored cell that was asked for, made from
 * the stored text or by MakeCell from an open formula, and m_results turns it into a value, with
 * this object at hand for further cells. Visit goes over a range of stored cells and calls Get
 * just for those with empty text. The searches need rows, cells and open formulas in ascending
 * order.
 */
#include "ooxml/sheet/book/SheetValues.h"

#include <cmath>

namespace qox::Sheets {

namespace {

using Calc::ComputedCell;
using Calc::Scalar;

// Compares the text with that of each error up to calc. A text that matches none counts as the
// value error.
Scalar ReadError(StringRef text) {
  for (int i = 0; i <= static_cast<int>(Calc::Error::calc); ++i)
    if (text == Calc::GetErrorText(static_cast<Calc::Error>(i))) return static_cast<Calc::Error>(i);
  return Calc::Error::value;
}

}  // namespace

Scalar ReadValue(const Cell& cell) {
  // A text formula may have an empty string as its result, which differs from a blank cell: other
  // cells without text become an empty Scalar.
  if (cell.text.empty()) return cell.kind == ValueKind::text && cell.has_formula ? Scalar(std::string()) : Scalar();
  if (cell.kind == ValueKind::boolean) return cell.text == "TRUE";
  if (cell.kind == ValueKind::error) return ReadError(cell.text);
  double number = 0;
  // What doesn't parse as a number, or is infinite, falls through and stays text.
  if (cell.kind != ValueKind::text && cell.text.ParseDouble(&number) && std::isfinite(number)) return number;
  return cell.text.ToStdString();
}

SheetValues::SheetValues(const Sheet& sheet, std::optional<CellRange> filtered, Calc::CellResults& results)
    : m_sheet(sheet), m_filtered(filtered), m_results(results) {
  if (sheet.GetRows().empty()) return;
  // Rows are in order, so the last has the highest number, but the widest may be any of them. A
  // sheet without rows keeps the end 0, 0.
  m_end.row = sheet.GetRows().back().number;
  for (const SheetRow& row : sheet.GetRows())
    if (const auto cells = sheet.GetCells(row); !cells.empty())
      m_end.column = std::max<uint32_t>(m_end.column, cells.back().column);
}

const OpenFormula* SheetValues::FindOpenFormula(CellPlace place) const {
  const std::vector<OpenFormula>& formulas = m_sheet.GetOpenFormulas();
  const auto found = std::ranges::lower_bound(formulas, place, {}, &OpenFormula::place);
  return found != formulas.end() && found->place == place ? &*found : nullptr;
}

ComputedCell SheetValues::MakeCell(const OpenFormula& formula) {
  const auto parse = [&formula] {
    return std::make_shared<const Calc::Formula>(formula.text, Calc::Cell{formula.origin.row, formula.origin.column});
  };
  if (!formula.is_shared) return {parse()};
  // The key is the address of the text, not its letters: cells that share one stored text share
  // one parsed formula, while equal texts stored apart are parsed apart.
  auto& parsed = m_formulas[formula.text.data()];
  if (!parsed) parsed = parse();
  const CellPlace first = formula.array.first;
  if (!first.row) return {parsed};
  auto& array = m_arrays[formula.text.data()];
  if (!array) {
    // The array is cut to the used part of the sheet but keeps at least its first cell: rows 1 to
    // 1048576 in a sheet that ends at row 20 give 20 rows.
    const CellPlace last{std::max(first.row, std::min(formula.array.last.row, m_end.row)),
                         std::max(first.column, std::min(formula.array.last.column, m_end.column))};
    const Calc::Cell size{last.row - first.row + 1, last.column - first.column + 1};
    constexpr uint64_t kMostResults = 1 << 21;  // of all arrays, which lie over each other in hostile files
    m_array_results += uint64_t{size.row} * size.column;
    // The sum isn't taken back, so once it is above the limit no new array is made. Such cells get
    // their formula without a shared array.
    if (m_array_results > kMostResults) return {parsed};
    array = std::make_shared<Calc::ComputedArray>(Calc::ComputedArray{{first.row, first.column}, size});
  }
  return {parsed, array};
}

const Scalar& SheetValues::Get(Calc::Cell at) {
  static const Scalar kEmpty;
  const CellPlace place{at.row, at.column};
  // The row fills the upper 32 bits and the column the lower ones, so that no two places share a
  // key.
  const auto known = m_known.find(uint64_t{at.row} << 32 | at.column);
  if (known != m_known.end()) return m_results.Get(known->second, *this, at);
  const Cell* cell = m_sheet.At(place);
  // Places without a stored cell aren't remembered, so asking for large blank areas takes no
  // memory.
  if (!cell) return kEmpty;
  // Evaluation may come back here and add cells. References to elements of an unordered_map
  // outlive its rehashing, so this one stays valid.
  ComputedCell& computed = m_known[uint64_t{at.row} << 32 | at.column];
  const OpenFormula* formula = cell->text.empty() ? FindOpenFormula(place) : nullptr;
  if (formula)
    computed = MakeCell(*formula);
  else
    computed = {nullptr, nullptr, ReadValue(*cell), ComputedCell::State::known};
  return m_results.Get(computed, *this, at);
}

void SheetValues::Visit(Calc::Cell first, Calc::Cell last, const std::function<void(Calc::Cell, const Scalar&)>& take) {
  const std::vector<SheetRow>& rows = m_sheet.GetRows();
  const bool has_open = !m_sheet.GetOpenFormulas().empty();
  for (auto row = std::ranges::lower_bound(rows, first.row, {}, &SheetRow::number);
       row != rows.end() && row->number <= last.row; ++row) {
    const std::span<const Cell> cells = m_sheet.GetCells(*row);
    for (auto cell = std::ranges::lower_bound(cells, first.column, {}, &Cell::column);
         cell != cells.end() && cell->column <= last.column; ++cell) {
      const Calc::Cell at{row->number, cell->column};
      // Stored values skip m_known, which keeps large ranges from filling it. The value passed on
      // below is a temporary, so a receiver that needs it later must copy it.
      if (has_open && cell->text.empty())
        take(at, Get(at));
      else if (!cell->IsEmpty())
        take(at, ReadValue(*cell));
    }
  }
}

StringRef SheetValues::GetFormulaText(Calc::Cell at) {
  const Cell* cell = m_sheet.At({at.row, at.column});
  return !cell || !cell->has_formula ? "" : cell->has_subtotal ? "SUBTOTAL()" : "?";
}

bool SheetValues::IsRowHidden(uint32_t row) {
  const SheetRow* stored = m_sheet.FindRow(row);
  return stored && stored->is_hidden;
}

bool SheetValues::IsRowFiltered(uint32_t row) {
  return m_filtered && row >= m_filtered->first.row && row <= m_filtered->last.row && IsRowHidden(row);
}

}  // namespace qox::Sheets
