// Text that no page has room for, or a table that leaves none beside it, doesn't float: it stands in front of the
// paragraph that has its box, and may go on on the next page.
#pragma once

#include "layout/elements/Paragraph.h"
#include "layout/elements/boxes/FloatingBox.h"
#include "layout/paginate/core/PlacementContext.h"

namespace qox::Layout {

bool IsSteady(PaginationRun& run, const FloatingBox& box, const PlacementContext& context);

// The first element in a steady box behind `last`, which is null for the first of all; null: there is none.
const Element* FindSteadyText(PaginationRun& run, const Paragraph& paragraph, const PlacementContext& context,
                              const Element* last = nullptr);
// Where it stands across the page
PlacementContext FindRoomForSteadyText(const PaginationRun& run, const Element& text, PlacementContext context);

}  // namespace qox::Layout
