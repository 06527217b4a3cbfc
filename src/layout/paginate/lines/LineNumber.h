// The numbers of lines, in the margin.
#pragma once

#include "layout/paginate/core/PaginationRun.h"

namespace qox::Layout {

// Draws the number of a line, unless it is one that doesn't show. The pen is at the left end of the column.
void DrawLineNumber(PaginationRun& run, int32_t lines_before, Unit baseline);

}  // namespace qox::Layout
