// Pages of another document, copied one by one.
#pragma once

#include "convert/flow/DocumentConversion.h"
#include "io/streams/Filter.h"

namespace qox::PDF {

RefPtr<DocumentConversion> CreatePageCopies(const PDFDoc& target, std::unique_ptr<Filters::Filter> file);

}  // namespace qox::PDF
