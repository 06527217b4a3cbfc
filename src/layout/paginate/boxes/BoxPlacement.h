// Boxes on pages. What doesn't fit goes on in a box of the same width on the next one.
#pragma once

#include "layout/elements/boxes/Box.h"
#include "layout/paginate/core/PlacementContext.h"

namespace qox::Layout {

ResultBox PlaceBox(PaginationRun& run, const Box& box, const RestPtr& rest, const PlacementContext& context);
ContentWidths MeasureBox(PaginationRun& run, const Box& box);

}  // namespace qox::Layout
