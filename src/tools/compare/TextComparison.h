// Compares the texts of pages and documents, and marks what differs. The result is always the number of differences.
#pragma once

#include "pdf/doc/PDFDoc.h"
#include "tools/compare/TextDiffOptions.h"

namespace qox::PDF {

// Appends copies of both pages, or of all pages in turn: the first of each document, the second of each, and so on.
// Where one document has fewer, blank pages stand in. Nothing is appended when the comparison fails.
uint32_t AppendTextDiff(PDFDoc& target, Page a, Page b);
uint32_t AppendTextDiff(PDFDoc& target, const PDFDoc& a, const PDFDoc& b, const TextDiffOptions& options);

// Marks the documents themselves. Their annotations become a part of their pages first.
uint32_t HighlightTextDiff(const PDFDoc& a, const PDFDoc& b, const TextDiffOptions& options);

}  // namespace qox::PDF
