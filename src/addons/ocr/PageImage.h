// Pages as grey pictures, for programs that read them.
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "pdf/doc/Page.h"

namespace qox::PDF {

class WorkFolder;

struct PageImage {
  uint32_t width = 0, height = 0, stride = 0;  // stride: bytes of a row
  double dots_per_inch = 0;
  std::string path{};  // of a file with the rows from top to bottom, a byte a pixel

  bool IsLegible() const noexcept { return std::min(width, height) >= 5; }  // there is room for anything
};

// What is on a page already, forms included
struct PageContentScan {
  explicit PageContentScan(const Page& page);

  double dots_per_inch = 300;  // of its pictures, if they agree
  std::vector<Rect> texts;     // their places on the page as it is seen, from its lower left corner
};

// Very large pages get a lower resolution.
PageImage DrawPageImage(const Page& page, double dots_per_inch, WorkFolder& folder);

}  // namespace qox::PDF
