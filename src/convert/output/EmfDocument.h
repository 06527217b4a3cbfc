// Writes pages as enhanced metafiles of Windows. Text becomes outlines; what the format can't express, pictures.
#pragma once

#include "base/text/UString.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

// One page goes to the path. Of several, each gets a file: "book-1.emf". The document stays as it is.
void WriteEmf(const PDFDoc& doc, const UString& path);
void WriteEmf(const Page& page, const UString& path);

}  // namespace qox::PDF
