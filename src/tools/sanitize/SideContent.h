// Content of a document that lies outside of its pages' content. Each function answers whether there is any, and takes
// it out when it is told to.
#pragma once

#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

enum class Task : bool { find, remove };

bool HandleMetadata(PDFDoc& doc, Task task);
bool HandleActions(PDFDoc& doc, Task task);
bool HandleBookmarks(PDFDoc& doc, Task task);
bool HandleSearchIndices(PDFDoc& doc, Task task);
bool HandleEmbeddedFiles(PDFDoc& doc, Task task);

}  // namespace qox::PDF
