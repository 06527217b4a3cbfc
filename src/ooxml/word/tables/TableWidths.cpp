#include "ooxml/word/tables/TableWidths.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "ooxml/values/Lengths.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace tok = XML::tok;
using Layout::ColumnWidth;
using XML::Node;

constexpr double kTwipsPerPoint = 20;
constexpr Layout::Unit kUsualMargins = 432;  // on both sides of a cell together

ColumnWidth MakeShare(double fiftieths) { return {ColumnWidth::percent, std::min(fiftieths / 50, 100.0)}; }

// What the columns were last shown with. 0: the file doesn't tell
std::vector<Layout::Unit> ReadShownWidths(const Node& node) {
  std::vector<Layout::Unit> shown;
  const Node* grid = node.Child(w::el::tblGrid);
  if (!grid) return shown;
  for (XML::Walk walk(*grid); const Node* column = walk.Next();)
    if (column->GetName() == w::el::gridCol)
      shown.push_back(std::max(ToUnits(column->Get(w::TblGridCol::w).value_or(0)), 0));
  return shown;
}

// What the first cells that stand in one column only ask for
std::vector<ColumnWidth> ReadCellWidths(const TableGrid& grid) {
  std::vector<ColumnWidth> widths(grid.columns);
  size_t unknown = widths.size();
  for (const GridRow& row : grid.rows) {
    for (const GridCell& cell : row.cells) {
      ColumnWidth& width = widths[cell.column];
      const Node* stated = Descend(cell.node, w::el::tcPr, w::el::tcW);
      const double value = stated ? stated->Get(w::TblWidth::w).value_or(0) : 0;
      const auto type = stated ? stated->Get(w::TblWidth::type) : std::nullopt;
      if (width.kind != ColumnWidth::automatic || cell.columns != 1 || value <= 0 || type == tok::auto_) continue;
      width = type == tok::pct ? MakeShare(value) : ColumnWidth{ColumnWidth::fixed, value / kTwipsPerPoint};
      --unknown;
    }
    if (!unknown) break;
  }
  return widths;
}

void TakeCellWidths(const TableGrid& grid, std::vector<ColumnWidth>& widths, std::vector<Layout::Unit>& shown) {
  const std::vector<ColumnWidth> cells = ReadCellWidths(grid);
  widths.resize(cells.size());
  shown.resize(cells.size());
  for (size_t i = 0; i < cells.size(); ++i) {
    if (cells[i].kind == ColumnWidth::automatic) continue;
    widths[i] = cells[i];
    if (cells[i].kind == ColumnWidth::fixed) shown[i] = Layout::ToUnits({cells[i].value});
  }
}

// What the table says itself. Automatic: its columns tell
ColumnWidth ReadWholeWidth(const Node* properties) {
  const Node* width = Descend(properties, w::el::tblW);
  const double value = width ? width->Get(w::TblWidth::w).value_or(0) : 0;
  const auto type = width ? width->Get(w::TblWidth::type) : std::nullopt;
  if (value <= 0 || type == tok::auto_) return {};
  return type == tok::pct ? MakeShare(value) : ColumnWidth{ColumnWidth::fixed, value / kTwipsPerPoint};
}

// The columns share the width of the whole table.
void ShareWidth(ColumnWidth whole, Layout::Unit paper, Layout::Table& table) {
  double sum = 0;
  bool are_shares = false, are_lengths = false, are_open = false;
  for (const ColumnWidth& column : table.widths) {
    sum += column.value;
    are_shares |= column.kind == ColumnWidth::percent;
    are_lengths |= column.kind == ColumnWidth::fixed;
    are_open |= column.kind == ColumnWidth::automatic;
  }
  // No table that fits its content gets wider than the paper. Its columns tell what became of it.
  if (whole.kind == ColumnWidth::fixed && table.fits_content && !are_shares && sum > 0 && sum < whole.value &&
      whole.value > Layout::ToPoints(paper))
    whole = {};
  const bool is_share = whole.kind == ColumnWidth::percent, is_fixed = whole.kind == ColumnWidth::fixed;
  if (is_share || (is_fixed && (are_shares || are_open || table.fits_content))) table.width = whole;
  // Lengths beside shares keep their own measure. Columns without any width take what the others leave.
  if (are_open || (are_shares && are_lengths)) return;
  for (ColumnWidth& column : table.widths) {
    if (is_share || are_shares)
      column = {ColumnWidth::percent, column.value / sum * 100};
    else if (is_fixed)
      column.value *= whole.value / sum;
  }
}

}  // namespace

// Programs that don't know the widths of the grid leave some out or make them all the same: then those of the cells
// count. Some make them so small that no text has room: then it decides where the cells don't.
std::vector<Layout::Unit> SetWidths(const WordBuild& build, const Node& node, const TableGrid& grid,
                                    Layout::Table& table) {
  std::vector<Layout::Unit> shown = ReadShownWidths(node);
  const Node* properties = node.Child(w::el::tblPr);
  const Node* layout = Descend(properties, w::el::tblLayout);
  table.fits_content = !layout || layout->Get(w::TblLayoutType::type) != tok::fixed;
  const bool are_same = std::ranges::all_of(shown, [&](Layout::Unit width) { return width == shown.front(); });
  if (are_same && table.fits_content && !shown.empty() && shown.front() <= kUsualMargins) std::ranges::fill(shown, 0);
  for (size_t i = 0; i < shown.size() && i < grid.columns; ++i)
    table.widths.push_back({shown[i] > 0 ? ColumnWidth::fixed : ColumnWidth::automatic, Layout::ToPoints(shown[i])});
  const bool lacks_columns = shown.size() < grid.columns;
  if (lacks_columns || (are_same && (shown.size() != 1 || shown[0] <= 0))) TakeCellWidths(grid, table.widths, shown);
  ShareWidth(ReadWholeWidth(properties), build.flow.GetBody().page.width, table);
  return shown;
}

}  // namespace qox::OOXML
