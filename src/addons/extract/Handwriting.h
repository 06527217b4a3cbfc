// Handwriting, which a program of others reads, as text that isn't seen: it can be searched and copied.
//
// The options are "Pages" ("1-5") and the zones of ExtractionZones.h. The text is JSON as in
// addons/ocr/RecognizedText.h.
#pragma once

#include <string>

#include "base/values/Options.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

bool CanReadHandwriting();
std::string ReadHandwriting(const PDFDoc& doc, OptionsBase& options);
void ApplyHandwriting(PDFDoc& doc, StringRef text);

}  // namespace qox::PDF
