// Any file that can become pages, as a document.
#pragma once

#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

// A PDF file as it is, which may want a password, or a new document with the pages of another file.
PDFDoc OpenAnyDocument(const UString& path);

}  // namespace qox::PDF
