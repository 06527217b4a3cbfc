// What blends with the page below it can't be expressed in fixed pages: such places are covered with pixels.
#pragma once

#include "convert/xps/write/XpsPage.h"

namespace qox::XPS {

struct DrawnPage {
  XpsPage page;
  bool is_picture = false;  // and nothing else: it blends all over, or has too much for markup
};

// The markup of a page with these pixels. The copies are those that it belongs to, or null. A page of more elements
// becomes a picture.
DrawnPage ReadPage(XpsShared& shared, const PDF::Page& page, const PDF::ScratchDoc* copies,
                   uint32_t most_elements = UINT32_MAX);

}  // namespace qox::XPS
