// What callers may say about the reading of pictures, and what parts of them a page's picture leaves to be read.
#pragma once

#include <string>
#include <vector>

#include "base/values/Rect.h"
#include "sdf/objects/Obj.h"

namespace qox::PDF {

struct OcrOptions {
  explicit OcrOptions(const SDF::Obj* given, uint32_t page_count);  // null: none

  std::vector<std::string> languages;  // as "eng"
  double dots_per_inch = 0;            // 0: as the page's pictures have it
  bool in_points = false;              // the zones, else in pixels
  bool from_bottom = false;            // zones, and y in the results
  bool auto_rotate = false, reads_text = false;
  std::vector<std::vector<Rect>> wanted, ignored;  // zones of each page
  std::string engine;
};

}  // namespace qox::PDF
