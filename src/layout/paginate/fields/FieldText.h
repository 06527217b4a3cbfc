// What fields show on the page in hand.
#pragma once

#include "layout/elements/insets/Insets.h"
#include "layout/paginate/core/PaginationRun.h"

namespace qox::Layout {

// The number of a page, which has another place in the document.
std::string GetPageNumber(const PageTotals& totals, const PageName& name, uint32_t page, NumberFormat format);

std::string GetFieldText(const PaginationRun& run, const Field& field);

}  // namespace qox::Layout
