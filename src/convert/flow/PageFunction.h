// Pages that a function makes, for input that other programs or libraries draw.
#pragma once

#include <functional>

#include "convert/flow/DocumentConversion.h"

namespace qox::PDF {

// Adds pages to the document, which nobody else uses meanwhile. False: there will be no more.
using AddPages = std::function<bool(PDFDoc& doc)>;

RefPtr<DocumentConversion> CreateConversion(const PDFDoc& target, AddPages add);

}  // namespace qox::PDF
