// Where a frame has grown, what else the page shows below it goes down with its edge, and the page becomes higher.
#pragma once

#include "editor/page/PageItems.h"
#include "editor/story/Story.h"

namespace qox::PDF::Editor {

// Text goes with its story. Items that are locked or hidden stay.
void LowerObjects(Story& story, PageItems& items);
void ExtendPage(Page page, const std::vector<Lowering>& lowered);  // at its lower edge, as it is read

}  // namespace qox::PDF::Editor
