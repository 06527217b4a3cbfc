// Places what floats beside a paragraph, before its lines.
#pragma once

#include "layout/elements/Paragraph.h"
#include "layout/paginate/core/PlacementContext.h"

namespace qox::Layout {

// The paragraph begins `top` below the beginning of the room, with the space that it keeps free above its lines.
void PlaceFloats(PaginationRun& run, const Paragraph& paragraph, const PlacementContext& context, Unit top);

// A table that no page has room for, or that leaves no text beside it, doesn't float: it stands in front of the
// paragraph and may go on on the next page. The first one behind `last`, which is null for the first of all; null:
// there is none.
const Element* FindSteadyTable(PaginationRun& run, const Paragraph& paragraph, const PlacementContext& context,
                               const Element* last = nullptr);
// Where it stands across the page
PlacementContext FindRoomForSteadyTable(PaginationRun& run, const Element& table, PlacementContext context);

// Whether something floats beside the paragraph that would push it off this page
bool MustWaitWithFloats(const PaginationRun& run, const Paragraph& paragraph, const PlacementContext& context);

}  // namespace qox::Layout
