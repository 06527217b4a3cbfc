// What fields show on the page in hand.
#pragma once

#include "layout/elements/insets/Insets.h"
#include "layout/paginate/core/PaginationRun.h"

namespace qox::Layout {

std::string GetFieldText(const PaginationRun& run, const Field& field);

}  // namespace qox::Layout
