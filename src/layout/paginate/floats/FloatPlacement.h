// Places what floats beside a paragraph, before its lines.
#pragma once

#include "layout/elements/Paragraph.h"
#include "layout/paginate/core/PlacementContext.h"

namespace qox::Layout {

// The paragraph begins `top` below the beginning of the room, with the space that it keeps free above its lines.
void PlaceFloats(PaginationRun& run, const Paragraph& paragraph, const PlacementContext& context, Unit top);

// Then the room may stay empty, as the page isn't.
bool IsInLaterColumn(const PaginationRun& run, const Paragraph& paragraph, const PlacementContext& context);

// Whether something floats beside the paragraph that would push it off this page
bool MustWaitWithFloats(const PaginationRun& run, const Paragraph& paragraph, const PlacementContext& context);

}  // namespace qox::Layout
