// Where links and bookmarks lead in a package: to the mark that each page has, or out of it.
#pragma once

#include <string>

#include "base/values/Matrix2D.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::XPS {

// How the parts of a package name a page
struct PageMarks {
  const char* prefix = "../FixedDocument_1.fdoc#P";  // the number follows
  bool have_places = false;                          // on the page, for viewers of ours
};

// Invisible areas that lead somewhere, behind all else on the page.
std::string GetLinks(const PDF::Page& page, const Matrix2D& to_page, const PageMarks& marks = {});

// Invisible links over addresses that are written in the text of the page.
std::string GetWrittenLinks(const PDF::PDFDoc& doc, uint32_t number, const Matrix2D& to_page);

// The part that holds the bookmarks; empty when there are none. One whose action can't be told leads to the first page.
std::string GetOutline(const PDF::PDFDoc& doc, const PageMarks& marks = {});

}  // namespace qox::XPS
