// How wide the columns of a table are.
#pragma once

#include <vector>

#include "layout/elements/tables/Table.h"
#include "layout/paginate/core/PlacementContext.h"

namespace qox::Layout {

std::vector<Unit> ChooseColumnWidths(PaginationRun& run, const Table& table, Unit room);

// What the borders and the padding of a cell take from its area. Borders stand on the lines of the grid, so that half
// of them lies inside.
Sides<Unit> GetCellInsets(const Table& table, const Table::Slot& slot);

ContentWidths MeasureTable(PaginationRun& run, const Table& table);

}  // namespace qox::Layout
