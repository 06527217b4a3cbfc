// What lies above what
#pragma once

#include "editor/page/PageItems.h"

namespace qox::PDF::Editor {

enum class Step : uint8_t { forward, backward, to_front, to_back };
// Among the items beside it that are painted. The last one of a group that goes forward leaves the group. A clip goes
// with all that it clips.
void Restack(PageItems& page, PageItem& item, Step step);

}  // namespace qox::PDF::Editor
