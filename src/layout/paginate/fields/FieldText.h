// What fields show on the page in hand.
#pragma once

#include "layout/elements/insets/Insets.h"
#include "layout/paginate/core/PaginationRun.h"

namespace qox::Layout {

std::string GetFieldText(const PaginationRun& run, const Field& field);

// True for a document with a field that shows what only its last page tells.
bool NeedsTotals(const FlowDocument& document);
// Makes all pages, for their numbers alone.
PageTotals CountPages(const FlowDocument& document, RunInfo& info);

}  // namespace qox::Layout
