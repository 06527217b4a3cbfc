// What stands around the text of a page: its header and footer, which decide how much room the text has.
#pragma once

#include "layout/paginate/core/PaginationRun.h"
#include "layout/paginate/core/PlacementContext.h"

namespace qox::Layout {

// Draws both, with the pen at the corner of the page, and returns the room that they leave.
Area PlaceHeaderAndFooter(PaginationRun& run, const Section& section, bool is_first_page);

}  // namespace qox::Layout
