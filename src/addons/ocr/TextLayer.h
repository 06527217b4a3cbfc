// Text that isn't seen, above the pictures of the words that it repeats: it can be found, selected and copied.
#pragma once

#include "addons/ocr/RecognizedText.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

// One entry a page, from the first one on. Pages without words stay as they are.
void AddTextLayer(PDFDoc& doc, const std::vector<RecognizedPage>& pages);

}  // namespace qox::PDF
