// A document as a folder of web pages, see HtmlPages.h.
#pragma once

#include "convert/html/pages/HtmlFonts.h"
#include "convert/html/pages/HtmlOptions.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::HTML {

// The document stays as it is. The folder is made when it is missing.
void WriteWebPages(const PDF::PDFDoc& doc, const UString& folder, const HtmlOptions& options);

// A list of the fonts and of the classes that stand for them, where the options ask for it.
void WriteReport(const std::vector<HtmlFont*>& fonts, const HtmlOptions& options);

}  // namespace qox::HTML
