// Text files as pages.
#pragma once

#include "pdf/doc/PDFDoc.h"

namespace qox::PDF::Convert {

// Appends the pages of a text file. The options, which may be null, are those of layout/input/text/TextInput.h, and
// "FileExtension" for a file whose name doesn't tell its kind.
void FromText(PDFDoc& doc, const UString& path, SDF::Obj* options);

}  // namespace qox::PDF::Convert
