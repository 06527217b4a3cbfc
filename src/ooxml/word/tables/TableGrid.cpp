#include "ooxml/word/tables/TableGrid.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace tok = XML::tok;
using XML::Node;

constexpr uint32_t kMostColumns = 16384;

// More columns than any table has would leave no room for the cells behind them.
uint32_t ReadCount(const Node& node, XML::Name properties, XML::Name name, uint32_t otherwise) {
  const Node* count = Descend(&node, properties, name);
  const int32_t value = count ? count->Get(w::DecimalNumber::val).value_or(0) : 0;
  return value > 0 && value < int32_t{kMostColumns} ? static_cast<uint32_t>(value) : otherwise;
}

bool GoesOn(const Node& cell) {
  const Node* merge = Descend(&cell, w::el::tcPr, w::el::vMerge);
  return merge && merge->Get(w::VMerge::val) != tok::restart;
}

bool BeginsMerge(const Node& cell) {
  const Node* merge = Descend(&cell, w::el::tcPr, w::el::vMerge);
  return merge && merge->Get(w::VMerge::val) == tok::restart;
}

// Tables that come from older files have cells in some rows that are no wider than nothing, besides those that show.
bool IsRemnant(const Node& cell) {
  const Node* width = Descend(&cell, w::el::tcPr, w::el::tcW);
  return GoesOn(cell) && width && width->Get(w::TblWidth::type) == tok::dxa && width->Get(w::TblWidth::w) == 0;
}

// `columns` are those that the table tells of.
bool HasRemnants(const Node& row, uint32_t columns) {
  uint32_t count = 0;
  for (XML::Walk walk(row); const Node* cell = walk.Next();)
    if (cell->GetName() == w::el::tc && count <= columns) count += ReadCount(*cell, w::el::tcPr, w::el::gridSpan, 1);
  return columns && count > columns;
}

void ReadRow(const Node& node, std::vector<DataItem> items, uint32_t columns_told, TableGrid& grid) {
  GridRow row{&node, node.Child(w::el::tblPrEx), {}, std::move(items)};
  uint32_t column = ReadCount(node, w::el::trPr, w::el::gridBefore, 0);
  const bool has_remnants = HasRemnants(node, columns_told);
  for (XML::Walk walk(node); const Node* cell = walk.Next();) {
    if (cell->GetName() == w::el::bookmarkStart) row.bookmarks.push_back(cell);
    if (cell->GetName() != w::el::tc || column >= kMostColumns || (has_remnants && IsRemnant(*cell))) continue;
    const uint32_t columns = std::min(ReadCount(*cell, w::el::tcPr, w::el::gridSpan, 1), kMostColumns - column);
    const Node* across = Descend(cell, w::el::tcPr, w::el::hMerge);
    if (across && across->Get(w::HMerge::val) != tok::restart && !row.cells.empty())
      row.cells.back().columns += columns;
    else
      row.cells.push_back({cell, column, columns, 1, GoesOn(*cell)});
    column += columns;
  }
  grid.columns = std::max(grid.columns, column);
  grid.rows.push_back(std::move(row));
}

using CellsAbove = std::map<uint32_t, GridCell*>;  // by their columns

// How many cells from `first` on go on from cells above that have the same edges on both sides. 0: none
size_t CountContinued(const std::vector<GridCell>& cells, size_t first, const CellsAbove& above) {
  auto upper = above.find(cells[first].column);
  uint32_t end = cells[first].column, upper_end = end;
  for (size_t i = first; i < cells.size() && cells[i].goes_on && cells[i].column == end; ++i) {
    end += cells[i].columns;
    for (; upper_end < end && upper != above.end() && upper->first == upper_end; ++upper)
      upper_end += upper->second->columns;
    if (upper_end == end) return i + 1 - first;
    if (upper_end < end) break;
  }
  return 0;
}

// Cells that say so reach down over those that go on below them. One that has nothing to go on from stands for itself.
void MergeDown(TableGrid& grid) {
  CellsAbove above;
  for (GridRow& row : grid.rows) {
    CellsAbove next;
    for (size_t i = 0; i < row.cells.size();) {
      const size_t count = row.cells[i].goes_on ? CountContinued(row.cells, i, above) : 0;
      if (!count) {
        row.cells[i].goes_on = false;
        if (BeginsMerge(*row.cells[i].node)) next[row.cells[i].column] = &row.cells[i];
        ++i;
        continue;
      }
      const GridCell& last = row.cells[i + count - 1];
      for (auto upper = above.find(row.cells[i].column);
           upper != above.end() && upper->first < last.column + last.columns; ++upper) {
        ++upper->second->rows;
        upper->second->last = last.node;
        next.insert(*upper);
      }
      i += count;
    }
    above = std::move(next);
  }
}

// What stands between the rows: bookmarks, and paragraphs, which don't belong there. These wait while a cell reaches
// down past them.
void ReadBetweenRows(const Node& table, TableGrid& grid) {
  std::map<const Node*, GridRow*> rows;
  for (XML::Walk walk(table); const Node* node = walk.Next();) {
    if (node->GetName() == w::el::p) grid.strays.push_back(node);
    if (node->GetName() == w::el::bookmarkStart) grid.bookmarks.push_back(node);
    if (node->GetName() != w::el::tr || (grid.strays.empty() && grid.bookmarks.empty())) continue;
    if (rows.empty())
      for (GridRow& row : grid.rows) rows.try_emplace(row.node, &row);
    const auto row = rows.find(node);
    if (row == rows.end()) continue;
    for (const Node* mark : std::exchange(grid.bookmarks, {})) row->second->bookmarks.push_back(mark);
    if (std::ranges::none_of(row->second->cells, &GridCell::goes_on))
      row->second->strays = std::exchange(grid.strays, {});
  }
}

}  // namespace

TableGrid ReadTableGrid(WordBuild& build, const Node& table) {
  TableGrid grid;
  uint32_t columns = 0;
  if (const Node* told = table.Child(w::el::tblGrid))
    for (XML::Walk walk(*told); const Node* column = walk.Next();) columns += column->GetName() == w::el::gridCol;
  for (TableRowRef& row : ListRows(build, table)) ReadRow(*row.node, std::move(row.items), columns, grid);
  MergeDown(grid);
  ReadBetweenRows(table, grid);
  return grid;
}

uint32_t CountHeaderRows(const TableGrid& grid) {
  uint32_t count = 1;
  while (count < grid.rows.size() && IsOn(grid.rows[count].node, w::el::trPr, w::el::tblHeader)) ++count;
  return count;
}

}  // namespace qox::OOXML
