// Places what floats beside a paragraph, before its lines.
#pragma once

#include "layout/elements/Paragraph.h"
#include "layout/paginate/core/PlacementContext.h"

namespace qox::Layout {

// The first line may begin `top` below the room's beginning.
void PlaceFloats(PaginationRun& run, const Paragraph& paragraph, const PlacementContext& context, Unit top);

}  // namespace qox::Layout
