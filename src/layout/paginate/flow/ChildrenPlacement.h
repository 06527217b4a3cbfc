// What stands one below the other: the children of sections, groups, cells and boxes.
#pragma once

#include "layout/paginate/core/PlacementContext.h"

namespace qox::Layout {

ResultBox PlaceChildren(PaginationRun& run, const ContentNode& node, const RestPtr& rest,
                        const PlacementContext& context);
ContentWidths MeasureChildren(PaginationRun& run, const ContentNode& node);

}  // namespace qox::Layout
