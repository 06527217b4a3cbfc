// Highlights, as a search finds them, become annotations.
#pragma once

#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

// The name of a highlight file, or the text of one. What stands together in a line gets an annotation of its own.
void AddHighlights(const PDFDoc& doc, const UString& file_or_text);

}  // namespace qox::PDF
