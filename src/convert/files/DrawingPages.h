// SVG drawings and Windows' metafiles as pages.
#pragma once

#include "base/text/UString.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

// One page of the size of the drawing. The options, which may be null: the numbers "ForcedWidth" and "ForcedHeight" in
// points, "FallbackWidth" and "FallbackHeight" for drawings without a size, the string "DefaultFontFamily", and the
// boolean "ConvertLinks" (true).
void AppendSvgPage(const PDFDoc& doc, const UString& path, SDF::Obj* options);

// In the middle of a page of letter size, which it fills as far as its form allows.
void AppendMetafilePage(PDFDoc& doc, const UString& path);

}  // namespace qox::PDF
