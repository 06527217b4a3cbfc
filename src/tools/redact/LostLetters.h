// A subset has the letters of its text, often in the order in which they came first. Fonts that lost text would tell
// it, so they lose what no text shows any more.
#pragma once

#include <set>

#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

// Others may use the fonts as well, so all text of the document counts.
void ShrinkFonts(PDFDoc& doc, std::set<SDF::Indirect*> fonts);

}  // namespace qox::PDF
