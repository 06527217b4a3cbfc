// What the program for technical drawings has made of one.
#pragma once

#include <vector>

#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

struct CadResult {
  PDFDoc pages;
  std::vector<UString> labels{};  // of the pages; empty for those without
};

bool IsBlank(const Page& page);  // it paints nothing

}  // namespace qox::PDF
