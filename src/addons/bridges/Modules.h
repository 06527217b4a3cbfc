// The programs that the library knows how to use, but which others make: where they are, and what callers are told when
// one is missing. They lie beside the library, or where QOX_LumosaAddResourceSearchPath says.
#pragma once

#include <string>

#include "base/core/StringRef.h"

namespace qox::PDF {

enum class Module : uint8_t {
  structured_output,  // Word, Excel, PowerPoint and HTML files, and the structure of documents
  reflowed_html,
  imaging,
  first_scans,  // of medicine; the second program knows formats that the first one doesn't
  second_scans,
  drawings,
  page_objects,
  handwriting,
  tables,
  printing,
  barcodes,  // this one is ours, programs/barcodes
};

std::string FindModule(Module module);  // its path; empty when it is missing
std::string RequireModule(Module module);
std::string DescribeMissing(Module module);
// For results that only an old program leaves
std::string DescribeOld(Module module);

}  // namespace qox::PDF
