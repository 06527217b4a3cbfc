// Makes a document smaller: it says the same, and looks the same where nothing was scaled. The next full save then
// leaves out what isn't needed any more.
#pragma once

#include "pdf/doc/PDFDoc.h"
#include "tools/optimize/ImageOptimizer.h"

namespace qox::PDF {

struct TextSettings {
  bool subset_fonts = false;  // embedded ones keep only the glyphs that are shown
  bool embed_fonts = false;   // the others are embedded, with these glyphs
};

void Optimize(PDFDoc& doc, const ImageRules& images = {}, const TextSettings& text = {},
              bool removes_unknown_entries = true);
void RemoveDuplicateStreams(PDFDoc& doc);

}  // namespace qox::PDF
