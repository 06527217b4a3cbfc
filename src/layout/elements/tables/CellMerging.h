// Makes one cell of several neighbours.
#pragma once

#include "layout/elements/tables/Table.h"

namespace qox::Layout {

// The cell takes the place and the content of so many cells on its right, or below it. These are returned: they stand
// nowhere any more. Raises an error, and changes nothing, when all of them together are no rectangle.
std::vector<std::unique_ptr<Element>> MergeCells(TableCell& cell, uint32_t count, Direction direction);

}  // namespace qox::Layout
