/*
 * Turns the rows of a worksheet into a flat list of cells, of which each row knows its own
 * stretch, and looks them up by binary search. SheetReader takes rows through AddRow, which reads
 * the cells with their values and formulas; formulas without a stored result are put aside in
 * m_open_formulas. Finish brings the rows into order, spreads array formulas over their empty
 * cells and hands the sheet over. Until then rows may be out of order, so lookups by place count
 * on a finished sheet. SetResult fills in what is calculated later.
 */
#include "ooxml/sheet/cells/Sheet.h"

#include <algorithm>

#include "base/text/NumberFormat.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/x.h"

namespace qox::Sheets {

namespace {

namespace x = XML::x;
namespace tok = XML::tok;
using XML::Node;

// Types that aren't listed here, and cells without a type, count as numbers.
constexpr OOXML::TokenRow<ValueKind> kKinds[] = {{tok::s, ValueKind::text},         {tok::str, ValueKind::text},
                                                 {tok::inlineStr, ValueKind::text}, {tok::d, ValueKind::date},
                                                 {tok::b, ValueKind::boolean},      {tok::e, ValueKind::error}};

// HYPERLINK("address", ...) leads there. What must be calculated first isn't known, and places in the workbook itself
// are no links.
StringRef FindLinkTarget(StringRef formula) {
  if (!formula.ConsumePrefix("HYPERLINK(\"") || formula.StartsWith("#")) return {};
  const uint32_t end = formula.FindChar('"');
  if (end == StringRef::kNotFound) return {};
  const StringRef behind = formula.SubView(static_cast<int32_t>(end) + 1).TrimStart(" ");
  // After the address only a comma or the closing bracket may follow: HYPERLINK("a", B1) leads to
  // a, but HYPERLINK("a"&B1) gives nothing, as the rest must be calculated.
  return behind.StartsWithAnyOf(",)") ? formula.SubView(0, end) : StringRef();
}

}  // namespace

const SheetRow* Sheet::FindRow(uint32_t number) const {
  const auto row = std::ranges::lower_bound(m_rows, number, {}, &SheetRow::number);
  return row != m_rows.end() && row->number == number ? &*row : nullptr;
}

const Cell* Sheet::At(CellPlace place) const {
  const SheetRow* row = FindRow(place.row);
  if (!row) return nullptr;
  const std::span<const Cell> cells = GetCells(*row);
  const auto cell = std::ranges::lower_bound(cells, place.column, {}, &Cell::column);
  return cell != cells.end() && cell->column == place.column ? &*cell : nullptr;
}

const std::vector<TextPiece>* Sheet::FindPieces(CellPlace place) const {
  const auto pieces = m_pieces.find(place);
  return pieces == m_pieces.end() ? nullptr : pieces->second;
}

StringRef Sheet::FindLink(CellPlace place) const {
  const auto link = m_links.find(place);
  return link == m_links.end() ? StringRef() : StringRef(link->second);
}

void Sheet::SetResult(CellPlace place, ValueKind kind, StringRef text) {
  const Cell* stored = At(place);
  if (!stored) return;
  // At gives a cell that can't be changed; its distance from the first one is the index of the
  // same cell in m_cells.
  Cell& cell = m_cells[static_cast<size_t>(stored - m_cells.data())];
  cell.kind = kind;
  cell.text = m_store.Keep(text);
}

void SheetReader::AddRow(const Node& node) {
  m_info.Check();
  // A row without a number stands below the one read before it.
  const uint32_t number = node.Get(x::Row::r).value_or(m_last_row + 1);
  if (number == 0 || number > kMostRows) return WarnOnce("Cells beyond the last row or column are left out");
  SheetRow row{.number = number, .begin = static_cast<uint32_t>(m_sheet->m_cells.size())};
  row.format = node.Get(x::Row::s);
  if (const auto height = node.Get(x::Row::ht); height && *height >= 0) row.height = std::min(*height, 1000.0);
  row.is_hidden = !m_shows_hidden_cells && node.Get(x::Row::hidden).value_or(false);
  row.has_own_height = node.Get(x::Row::customHeight).value_or(false);
  row.has_descent = node.Find(x::Row::x14ac_dyDescent.name).has_value();
  row.has_thick_top = node.Get(x::Row::thickTop).value_or(false);
  row.has_thick_bottom = node.Get(x::Row::thickBot).value_or(false);
  m_last_column = 0;
  for (const Node* cell = node.First(); cell; cell = cell->Next())
    if (cell->GetName() == x::el::c || cell->GetName() == x::el::cell)
      AddCell(*cell, row);  // the latter of other files
  row.end = static_cast<uint32_t>(m_sheet->m_cells.size());
  const auto begin = m_sheet->m_cells.begin() + row.begin;
  // At searches by column, so the cells must be in order. The sort is stable: of two cells in one
  // column the first in the file stays first, and At finds that one.
  if (!std::is_sorted(begin, m_sheet->m_cells.end(), [](const Cell& a, const Cell& b) { return a.column < b.column; }))
    std::ranges::stable_sort(begin, m_sheet->m_cells.end(), {}, &Cell::column);
  // Rows left out before this one count as one cell each: row 10 with 3 cells, read after row 4,
  // adds 3 + 5 = 8.
  if (!row.is_hidden) m_shown_cells += row.end - row.begin + (number > m_last_row ? number - m_last_row - 1 : 0);
  m_is_sorted &= number > m_last_row;
  m_last_row = number;
  m_sheet->m_rows.push_back(row);
}

// Without a name that can be read it stands behind the last one.
void SheetReader::AddCell(const Node& node, SheetRow& row) {
  const std::optional<CellPlace> named = ParsePlace(node.Get(x::Cell::r).value_or(StringRef()));
  // Only the column of the name is used; the row is that of the parent. An unnamed cell after
  // column 3 gets column 4.
  const uint32_t column = named ? named->column : m_last_column + 1;
  if (column > kMostColumns) return WarnOnce("Cells beyond the last row or column are left out");
  m_last_column = column;
  Cell cell{.text = {}, .format = node.Get(x::Cell::s).value_or(0), .column = static_cast<uint16_t>(column)};
  if (!cell.format) cell.format = row.format.value_or(0);
  ReadValue(node, {row.number, column}, cell);
  m_sheet->m_cells.push_back(cell);
}

// Formulas that only differ in their place share the text of the first one.
void SheetReader::ReadFormula(const Node& formula, CellPlace place, bool has_result, Cell& cell) {
  SharedFormula source{formula.Text(), place};
  const std::optional<XML::Token> type = formula.Get(x::CellFormula::t);
  const std::optional<uint32_t> number = type == tok::shared ? formula.Get(x::CellFormula::si) : std::nullopt;
  cell.has_formula = true;
  if (const StringRef link = FindLinkTarget(source.text); !link.empty()) m_sheet->SetLink(place, link);
  // The formula that has the text defines the group; those without it take its text and origin. A
  // number that no formula has defined yet gives an empty text.
  if (number && !source.text.empty())
    m_shared_formulas[*number] = source = {m_sheet->m_store.Keep(source.text), place};
  else if (number)
    source = m_shared_formulas[*number];
  // Stands behind the lookup of shared text, so that formulas that only refer to a group are
  // marked, too.
  cell.has_subtotal = source.text.Find("SUBTOTAL(") != StringRef::kNotFound;
  if (has_result || source.text.empty() || type == tok::dataTable) return;
  OpenFormula open{place, number ? source.text : m_sheet->m_store.Keep(source.text), source.origin};
  open.is_shared = number || type == tok::array;
  if (type == tok::array)
    open.array = ParseRange(formula.Get(x::CellFormula::ref).value_or(StringRef())).value_or(CellRange{place, place});
  m_sheet->m_open_formulas.push_back(open);
}

void SheetReader::ReadValue(const Node& node, CellPlace place, Cell& cell) {
  const std::optional<XML::Token> type = node.Get(x::Cell::t);
  cell.kind = OOXML::Map(kKinds, type, ValueKind::number);
  const Node* value = node.Child(x::el::v);
  const StringRef text = value ? value->Text() : StringRef();
  // An empty value is still a result if the formula gives text; for other kinds it leaves the
  // formula open.
  if (const Node* formula = node.Child(x::el::f))
    ReadFormula(*formula, place, !text.empty() || (value && cell.kind == ValueKind::text), cell);
  if (text.empty()) {
    const Node* content = node.Child(x::el::is);
    if (!content) return;
    const StoredText stored = m_sheet->m_store.Read(*content, m_source.colors);
    cell.text = stored.text;
    if (stored.pieces) m_sheet->m_pieces[place] = stored.pieces;
  } else if (type == tok::s) {
    uint32_t number = 0;
    const StoredText* stored = text.ParseUInt32(&number) ? m_source.texts.Find(number) : nullptr;
    if (!stored) WarnOnce("The texts of some cells are missing");
    // With a number that leads nowhere the cell shows the number itself.
    cell.text = stored ? stored->text : m_sheet->m_store.Keep(text);
    if (stored && stored->pieces) m_sheet->m_pieces[place] = stored->pieces;
  } else if (cell.kind == ValueKind::date) {
    const auto date = Common::DataFormatter::ParseDateTime(text);
    cell.text = m_sheet->m_store.Keep(date ? StringRef(FormatDouble(date->serial)) : text);
  } else if (cell.kind == ValueKind::boolean) {
    // Literals last as long as the program and needn't be kept in the store.
    cell.text = text == "1" || text == "true" ? "TRUE" : "FALSE";
  } else {
    cell.text = m_sheet->m_store.KeepDecoded(text);
  }
}

void SheetReader::WarnOnce(StringRef text) {
  if (!std::exchange(m_has_warned, true)) m_info.Warn(text);
}

// The other cells of an array have no formula. Those of hostile files have arrays over each other, again and again.
void SheetReader::SpreadArrays() {
  std::vector<OpenFormula>& formulas = m_sheet->m_open_formulas;
  const auto get_place = [](const OpenFormula& formula) { return formula.place; };
  // Formulas that are added below aren't visited themselves.
  const size_t count = formulas.size();
  size_t steps = 0;
  // The limit holds for all arrays together: with 1,000 cells the loops stop after 2,000 steps,
  // however many arrays overlap.
  const size_t most_steps = 2 * m_sheet->m_cells.size();
  for (size_t i = 0; i < count; ++i) {
    // A copy, as push_back may move the list while the formula is still in use.
    const OpenFormula formula = formulas[i];
    const CellRange& array = formula.array;
    if (array.first == array.last) continue;
    auto row = std::ranges::lower_bound(m_sheet->m_rows, array.first.row, {}, &SheetRow::number);
    for (; row != m_sheet->m_rows.end() && row->number <= array.last.row && steps < most_steps; ++row, ++steps) {
      const std::span<const Cell> cells = m_sheet->GetCells(*row);
      auto cell = std::ranges::lower_bound(cells, array.first.column, {}, &Cell::column);
      for (; cell != cells.end() && cell->column <= array.last.column && steps < most_steps; ++cell, ++steps)
        if (cell->IsEmpty())
          formulas.push_back({{row->number, cell->column}, formula.text, formula.origin, array, true});
    }
  }
  std::ranges::stable_sort(formulas, {}, get_place);
}

// Of rows that come twice, the last one counts.
std::unique_ptr<Sheet> SheetReader::Finish() {
  std::vector<SheetRow>& rows = m_sheet->m_rows;
  if (!m_is_sorted) {
    std::ranges::stable_sort(rows, {}, &SheetRow::number);
    // Unique keeps the first of equal neighbours, so it runs backwards to keep the last: 2a, 2b, 3
    // becomes 2b, 3 at the back of the list. What lies before that is erased.
    const auto kept = std::unique(rows.rbegin(), rows.rend(),
                                  [](const SheetRow& a, const SheetRow& b) { return a.number == b.number; });
    rows.erase(rows.begin(), kept.base());
  }
  // Needs the rows in order, as it searches them by number.
  SpreadArrays();
  // The reader has no sheet any more, so AddRow and CountAllCells must not be called after this.
  return std::move(m_sheet);
}

}  // namespace qox::Sheets
