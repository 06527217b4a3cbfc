// Some programs number the letters of a font by their first use. What is left then tells how a text began that has
// gone. Here such letters get the order of their characters, in the font and in all text.
#pragma once

#include <set>

#include "pdf/doc/PDFDoc.h"
#include "tools/content/Usage.h"

namespace qox::PDF {

// Answers the fonts that it took care of. These have the glyphs of the text in use, and no more.
std::set<SDF::Indirect*> SortCodes(PDFDoc& doc, const std::set<SDF::Indirect*>& fonts, const Usage& usage);

}  // namespace qox::PDF
