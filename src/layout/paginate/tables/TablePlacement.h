// Tables on pages. Rows follow each other as long as they fit; one that doesn't may end on the next page.
#pragma once

#include "layout/elements/tables/Table.h"
#include "layout/paginate/core/PlacementContext.h"

namespace qox::Layout {

ResultBox PlaceTable(PaginationRun& run, const Table& table, const RestPtr& rest, const PlacementContext& context);

}  // namespace qox::Layout
