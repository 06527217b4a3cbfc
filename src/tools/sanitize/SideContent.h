// Content of a document that lies outside of its pages' content. Each function answers whether there is any, and takes
// it out when it is told to.
#pragma once

#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

enum class Look : bool { find, remove };

bool HandleMetadata(PDFDoc& doc, Look look);
bool HandleActions(PDFDoc& doc, Look look);
bool HandleBookmarks(PDFDoc& doc, Look look);
bool HandleSearchIndices(PDFDoc& doc, Look look);
bool HandleEmbeddedFiles(PDFDoc& doc, Look look);

}  // namespace qox::PDF
