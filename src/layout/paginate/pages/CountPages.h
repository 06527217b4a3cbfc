// Makes the pages of a document once, to learn what its fields can only show when all pages are known.
#pragma once

#include "layout/paginate/core/PaginationRun.h"

namespace qox::Layout {

// True for a document with a field that shows what only its last page tells.
bool NeedsTotals(const FlowDocument& document);
// Makes all pages, for their numbers alone: twice, where these are all new. The fonts are as for Pagination.
PageTotals CountPages(const FlowDocument& document, RunInfo& info, const std::shared_ptr<FontChooser>& fonts = nullptr);

}  // namespace qox::Layout
