// Puts pictures, and pages of other documents, on a page.
#pragma once

#include <optional>
#include <string>

#include "base/text/UString.h"
#include "editor/page/PageItems.h"

namespace qox::PDF::Editor {

enum class Fit : uint8_t {
  none,    // as large as it is
  crop,    // covers the box; what is outside of it is cut off
  inside,  // all of it is seen
  stretch
};

struct Placement {
  UString path;                // of a picture, or of a document whose first page is placed
  PageItem* target = nullptr;  // gives way to the new item, which fits into what was seen of it
  std::optional<Rect> box;     // without a target. Neither: all that is seen of the page, as large as it fits
  Fit fit = Fit::none;
  char across = 'C', upright = 'M';  // where it lies when there is room: L, C or R; T, M or B
};

PageItem& Place(PageItems& items, const Page& page, const Placement& placement);  // returns the new item

}  // namespace qox::PDF::Editor
