// Pictures as pages of their own size.
#pragma once

#include "io/streams/Filter.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

// One page, or one for each of a TIFF file. Photos stand upright.
void AppendPicturePages(PDFDoc& doc, const UString& path);

}  // namespace qox::PDF
