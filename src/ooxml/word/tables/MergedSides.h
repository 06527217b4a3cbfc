// The lines at the sides of cells that stand in several rows.
#pragma once

#include "layout/elements/tables/Table.h"
#include "ooxml/word/tables/TableGrid.h"
#include "ooxml/word/tables/TableLook.h"

namespace qox::OOXML {

// Each row of a merged cell may have other lines at its sides, while a cell of the layout has one for all. Where they
// differ, the neighbours take them over. `table` has the rows of the grid.
void PartSideLines(const TableGrid& grid, const TableLook& look, Layout::Table& table);

}  // namespace qox::OOXML
