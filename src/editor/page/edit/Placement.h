// Puts pictures, and pages of other documents, on a page.
#pragma once

#include <string>

#include "editor/page/edit/Selection.h"

namespace qox::PDF::Editor {

enum class Fit : uint8_t { none, crop, inside, stretch };

struct Placement {
  std::string path;            // of a picture or a document, whose first page is placed
  PageItem* target = nullptr;  // that the new item replaces
  std::optional<Rect> box;     // else all that is seen of the page; with a target, what is seen of that
  Fit fit = Fit::none;
  char across = 'C', upright = 'M';  // where it lies when there is room: L C R, T M B
};

// Returns the new item: a picture or a form.
PageItem& Place(PageItems& items, const Page& page, const Placement& placement);

}  // namespace qox::PDF::Editor
