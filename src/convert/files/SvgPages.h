// SVG drawings as pages.
#pragma once

#include "base/text/UString.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

// One page of the size of the drawing. The options, which may be null: the numbers "ForcedWidth" and "ForcedHeight" in
// points, "FallbackWidth" and "FallbackHeight" for drawings without a size, the string "DefaultFontFamily", and the
// boolean "ConvertLinks" (true).
void AppendSvgPage(const PDFDoc& doc, const UString& path, SDF::Obj* options);

}  // namespace qox::PDF
