/*
 * Hands the side lines of a cell that spans several rows to the cells next to it, where its rows
 * ask for different lines. The pieces of the merged cell are found in the grid, their borders come
 * from the table's look, and the layout table, which must already hold its cells, is changed in
 * place.
 */
#include "ooxml/word/tables/MergedSides.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
using Layout::Border;
using Layout::Direction;

using Parts = std::vector<const GridCell*>;

// The merged cell, row by row. Empty: no row has lines of its own, or in one the cell is several.
Parts FindParts(const TableGrid& grid, uint32_t row, const GridCell& merged) {
  Parts parts;
  for (uint32_t end = row + merged.rows; row < end; ++row) {
    const auto part = std::ranges::lower_bound(grid.rows[row].cells, merged.column, {}, &GridCell::column);
    // A piece must cover the same columns: below a cell at column 2 with 2 columns, one at column
    // 2 with 1 column ends the search.
    if (part == grid.rows[row].cells.end() || part->column != merged.column || part->columns != merged.columns)
      return {};
    parts.push_back(&*part);
  }
  const auto has_lines = [](const GridCell* part) { return Descend(part->node, w::el::tcPr, w::el::tcBorders); };
  return std::ranges::any_of(parts, has_lines) ? parts : Parts();
}

Layout::BoxBorder ReadLines(const TableLook& look, const GridRow& row, uint32_t number, const GridCell& part) {
  // The index is the distance from the start of row.cells, so `part` has to be the element itself
  // and no copy.
  const auto index = static_cast<uint32_t>(&part - row.cells.data());
  const CellPlace place{number, part.column, number + 1, part.column + part.columns, index, &part == &row.cells.back()};
  return look.Get(place, part.node->Child(w::el::tcPr), row.exceptions).border;
}

void PartSide(const std::vector<Layout::BoxBorder>& lines, uint32_t row, const GridCell& cell, Direction side,
              Layout::Table& table) {
  // This also holds for no lines at all, so lines[0] isn't touched when FindParts gave nothing.
  if (std::ranges::all_of(lines, [&](const Layout::BoxBorder& line) { return line[side] == lines[0][side]; })) return;
  const bool is_left = side == Direction::left;
  if (is_left && cell.column == 0) return;
  std::vector<Layout::TableCell*> neighbours;
  for (uint32_t i = 0; i < lines.size(); ++i) {
    const Layout::Table::Slot* slot = table.FindSlot(is_left ? cell.column - 1 : cell.column + cell.columns, row + i);
    // All rows are checked before anything is changed, so giving up here leaves the table as it
    // was.
    if (!slot || slot->cell->GetRowSpan() > 1) return;  // nobody can take them
    neighbours.push_back(slot->cell);
  }
  for (uint32_t i = 0; i < lines.size(); ++i) {
    Border& line = neighbours[i]->border.Own()[is_left ? Direction::right : Direction::left];
    if (!line.IsVisible()) line = lines[i][side];
  }
  // Otherwise the merged cell would still draw its one line along all its rows.
  table.FindSlot(cell.column, row)->cell->border.Own()[side] = {};
}

}  // namespace

void PartSideLines(const TableGrid& grid, const TableLook& look, Layout::Table& table) {
  for (uint32_t row = 0; row < grid.rows.size(); ++row) {
    for (const GridCell& cell : grid.rows[row].cells) {
      if (cell.goes_on || cell.rows == 1) continue;
      std::vector<Layout::BoxBorder> lines;
      for (uint32_t number = row; const GridCell* part : FindParts(grid, row, cell)) {
        lines.push_back(ReadLines(look, grid.rows[number], number, *part));
        ++number;
      }
      for (const Direction side : {Direction::left, Direction::right}) PartSide(lines, row, cell, side, table);
    }
  }
}

}  // namespace qox::OOXML
