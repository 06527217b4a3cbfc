// The edits of a page, by the contents that they belong to: that of the page, and that of each form where it is drawn.
#pragma once

#include <unordered_map>
#include <vector>

#include "editor/page/PageItems.h"

namespace qox::PDF::Editor {

struct ContentEdits {
  struct Addition {
    uint32_t before;  // the element with this number; none: at the end
    const PageItem* item;
  };
  std::unordered_map<uint32_t, const PageItem*> items;  // that changed, or forms that hold changed ones
  std::vector<Addition> additions;                      // in their order
};

using EditsByForm = std::unordered_map<const PageItem*, ContentEdits>;  // null: the page itself
EditsByForm GatherEdits(const PageItems& items);

}  // namespace qox::PDF::Editor
