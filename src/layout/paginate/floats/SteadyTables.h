// A table that no page has room for, or that leaves no text beside it, doesn't float: it stands in front of its
// paragraph and may go on on the next page.
#pragma once

#include "layout/elements/Paragraph.h"
#include "layout/elements/boxes/FloatingBox.h"
#include "layout/paginate/core/PlacementContext.h"

namespace qox::Layout {

bool HoldsSteadyTable(PaginationRun& run, const FloatingBox& box, const PlacementContext& context);

// The first one behind `last`, which is null for the first of all; null: there is none.
const Element* FindSteadyTable(PaginationRun& run, const Paragraph& paragraph, const PlacementContext& context,
                               const Element* last = nullptr);
// Where it stands across the page
PlacementContext FindRoomForSteadyTable(const PaginationRun& run, const Element& table, PlacementContext context);

}  // namespace qox::Layout
