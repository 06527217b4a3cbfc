// The list of pages and bookmarks that lies beside the pages.
#pragma once

#include <map>
#include <string>

#include "pdf/doc/PDFDoc.h"

namespace qox::SVG {

struct IndexedPage {
  std::string file, thumbnail;  // their addresses; no thumbnail: empty
  double width, height;
};

// The pages stand by their numbers.
std::string MakeIndex(const PDF::PDFDoc& doc, const std::string& name, const char* ending,
                      const std::map<uint32_t, IndexedPage>& pages);

}  // namespace qox::SVG
