// Short texts that stand below each other, centred on each other, but too far apart for one frame, such as those on a
// title page or a business card. Each stays centred when it changes, and may become as wide as the widest.
#pragma once

#include "editor/story/Story.h"

namespace qox::PDF::Editor {

void FindCentredColumns(Story& story);  // once it has frames

}  // namespace qox::PDF::Editor
