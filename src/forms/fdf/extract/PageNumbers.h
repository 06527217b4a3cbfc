// Links and buttons lead to pages. In an FDF document they have the number of the page instead, from 0.
#pragma once

#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

// Of an annotation and its copy, which lacks the pages. What leads nowhere goes.
void NumberPages(const SDF::Obj& source, SDF::Obj& copy);
// The way back, for an annotation that the document has got.
void PointAtPages(const PDFDoc& doc, SDF::Obj& annot);

}  // namespace qox::PDF
