// The page that a conversion shows: the document's own, or a copy that is easier to show.
#pragma once

#include "tools/flatten/PageFlattener.h"
#include "tools/flatten/ScratchPage.h"

namespace qox::PDF {

struct ShownPage {
  Page page;
  const ScratchDoc* copies = nullptr;  // that it belongs to; null: it is the document's own
};

// With annotations, those are drawn that have a look. With settings, the page is flattened. When that fails, the page
// is shown as it is.
ShownPage GetShownPage(ScratchDoc& copies, const Page& source, uint32_t number, ScratchPage::Annots annots,
                       const FlattenSettings* flattening = nullptr);

}  // namespace qox::PDF
