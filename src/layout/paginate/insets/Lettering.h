// Letters that fill an area, as those of stamps and headlines do.
#pragma once

#include "layout/elements/insets/Canvas.h"

namespace qox::Layout {

struct PaginationRun;

// Each line is as wide as the area, and all of them share its height. The area begins at the pen.
void DrawLettering(PaginationRun& run, const Lettering& letters, Vec size);

}  // namespace qox::Layout
