// What is drawn over a page whose content was redacted.
#pragma once

#include "tools/redact/Regions.h"

namespace qox::PDF {

// `removed` are the places of text and pictures that went. All places are in the page's own space.
void DrawRedactionOverlay(const Page& page, const Regions& regions, const std::vector<Quad>& removed,
                          const Redactor::Appearance& appearance);

}  // namespace qox::PDF
