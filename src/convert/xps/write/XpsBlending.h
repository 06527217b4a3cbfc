// What blends with the page below it can't be expressed in fixed pages: such places are covered with pixels.
#pragma once

#include "convert/xps/write/XpsPage.h"

namespace qox::XPS {

struct XpsBlending {
  enum Extent { nothing, places, whole_page } extent = nothing;
  std::string file;  // PNG with opacity, or JPEG for the whole page
  uint32_t width = 0, height = 0;
  Rect area;  // on the fixed page
};

// Draws the page as it is and as its markup shows it, and compares.
XpsBlending DrawBlending(const PDF::Page& page, const XpsOptions& options);
XpsBlending DrawWholePage(const PDF::Page& page, const XpsOptions& options);

}  // namespace qox::XPS
