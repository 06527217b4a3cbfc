// The links of a page, as areas above its text.
#pragma once

#include "convert/html/pages/HtmlOptions.h"
#include "convert/html/pages/PageNames.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::HTML {

// The page in its document, before anything was made of it. `scale` is in pixels a point.
std::string GetLinks(const PDF::PDFDoc& doc, uint32_t number, const PageNames& names, double scale,
                     const HtmlOptions& options);

}  // namespace qox::HTML
