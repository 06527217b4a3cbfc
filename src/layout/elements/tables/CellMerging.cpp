/*
 * Works in two passes: the first walks the grid from neighbour to neighbour and checks them, the
 * second moves their content and takes them out. Changes to the rows outdate the grid, so nothing
 * is looked up in it after the first pass.
 */
#include "layout/elements/tables/CellMerging.h"

#include "base/core/Exception.h"

namespace qox::Layout {

std::vector<std::unique_ptr<Element>> MergeCells(TableCell& cell, uint32_t count, Direction direction) {
  const Table& table = *As<Table>(cell.Parent()->Parent());
  const Table::Slot first = table.GetSlot(cell);
  const bool to_the_right = direction == Direction::right;
  // Both ends lie just behind the merged area: a cell in column 1 that takes neighbours 1 and 2
  // columns wide moves end_column from 2 to 3 to 5.
  uint32_t end_column = first.column + first.columns, end_row = table.GetEndRow(first);
  std::vector<TableCell*> others;
  for (uint32_t i = 0; i < count; ++i) {
    const Table::Slot* next =
        to_the_right ? table.FindSlot(end_column, first.first_row) : table.FindSlot(first.column, end_row);
    QOX_REQUIRE(next, "Invalid cell merge: target is outside the table");
    const bool fits = to_the_right ? next->first_row == first.first_row && table.GetEndRow(*next) == end_row
                                   : next->column == first.column && next->columns == first.columns;
    QOX_REQUIRE(fits, "Invalid cell merge: target has a different size");
    others.push_back(next->cell);
    (to_the_right ? end_column : end_row) = to_the_right ? next->column + next->columns : table.GetEndRow(*next);
  }

  std::vector<std::unique_ptr<Element>> taken;
  for (TableCell* other : others) {
    while (Element* child = other->First()) cell.Insert(other->Take(*child));
    taken.push_back(other->Parent()->Take(*other));
  }
  // Without neighbours the span stays as it was, even where it reaches beyond the table.
  if (count) cell.SetSpans(end_column - first.column, end_row - first.first_row);
  return taken;
}

}  // namespace qox::Layout
