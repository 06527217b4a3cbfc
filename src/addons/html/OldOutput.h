// Mends what the older program for web pages writes wrongly: JPEG pictures whose colours are counted otherwise than
// their data has them, and lines of text that the end of a page cuts in two.
#pragma once

#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

void FixOldOutput(PDFDoc& doc);

}  // namespace qox::PDF
