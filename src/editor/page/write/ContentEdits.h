// The edits of a page, by the contents that they belong to: that of the page, and that of each form where it is drawn.
#pragma once

#include <unordered_map>
#include <vector>

#include "editor/page/PageItems.h"
#include "editor/page/write/LiftedContent.h"

namespace qox::PDF::Editor {

struct ContentEdits {
  // Comes in front of the element with this number; none: at the end
  struct Addition {
    uint32_t before;
    const PageItem* item;
  };
  struct Mark {
    uint32_t before;
    LiftedMark mark;
    uint32_t id;  // of an item that is lifted
  };
  std::unordered_map<uint32_t, const PageItem*> items;  // that changed, or forms that hold changed ones
  std::vector<Addition> additions;                      // new items, and the new places of lifted ones
  std::vector<Mark> marks;
};

using EditsByForm = std::unordered_map<const PageItem*, ContentEdits>;  // null: the page itself
EditsByForm GatherEdits(const PageItems& items);

}  // namespace qox::PDF::Editor
