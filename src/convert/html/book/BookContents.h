// The table of contents of a book, and a list of its pages by their labels.
#pragma once

#include <string>

#include "convert/html/pages/PageNames.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::HTML {

std::string MakeBookContents(const PDF::PDFDoc& doc, const PageNames& names);

}  // namespace qox::HTML
