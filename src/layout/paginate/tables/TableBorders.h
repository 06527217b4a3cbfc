// The lines between the cells of a table, and the colours behind them.
#pragma once

#include <vector>

#include "layout/elements/tables/Table.h"
#include "layout/values/Units.h"

namespace qox::Layout {

class iContentHandler;

// How far the cell stays from the edges of its columns and rows
Sides<Unit> GetCellSpacing(const Table& table, const Table::Slot& slot);

// That of the cell, or else of the table.
const Border& GetCellBorder(const Table& table, const Table::Slot& slot, Direction side);

// Rows as they stand on a page, without gaps. A row may have parts on several pages, and headers come on each.
struct RowPart {
  uint32_t row;
  Unit top, bottom;
  Unit shift = 0;  // to the right of where the table stands
};

// `columns` are the places of their left ends, and that of the right end of the last one.
void DrawTableGround(const Table& table, const std::vector<RowPart>& parts, const std::vector<Unit>& columns,
                     iContentHandler& drawing);

}  // namespace qox::Layout
