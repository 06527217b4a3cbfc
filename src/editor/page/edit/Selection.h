// Items that callers chose, and what they ask about them.
#pragma once

#include <optional>
#include <span>

#include "editor/page/PageItems.h"

namespace qox::PDF::Editor {

using Selection = std::vector<PageItem*>;  // of one page, each once

struct Choice {
  bool with_groups = false;  // the nearest form or picture around each item, with all that it holds
  bool as_range = false;     // all from the first item to the second one, in the order of the page
};
// Identifiers that nobody has are passed over. A clip that was made for a picture comes in front of it.
Selection Choose(const PageItems& page, std::span<const uint32_t> ids, const Choice& choice = {});
// The items within groups in place of these. Without `through_forms`, a form stays one item.
Selection GetLeaves(const PageItems& page, const Selection& items, bool through_forms = true);

Rect GetBox(const Selection& items);       // zeros for none
Rect GetVisibleBox(const PageItem& item);  // that of a picture is cut to its clip
PageItem* FindClip(const PageItem& item);  // the nearest path that clips it; null when there is none
bool ClipsOnlyPicture(const PageItems& page, const PageItem& clip_path);

}  // namespace qox::PDF::Editor
