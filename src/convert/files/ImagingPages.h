// Pictures that other programs read for the library, as pages: photos as cameras have them, medical scans and more.
#pragma once

#include "base/text/UString.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

bool HasImagingProgram();
void AppendImagingPages(PDFDoc& doc, const UString& path);
// A medical scan, whatever its name: a page for each frame. The options, which may be null, are for the program.
void AppendScanPages(PDFDoc& doc, const UString& path, const SDF::Obj* options);

}  // namespace qox::PDF
