// Makes a document of drawings that come as bytes, see DrawingRecords.h.
#pragma once

#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

// The first record that is damaged, or that means something in the memory of its writer, ends the drawing: the document
// has what came before it.
PDFDoc CreateFromDrawingRecords(StringRef blocks);

}  // namespace qox::PDF
