// Signs for what text has but doesn't show: dots for blanks, arrows for tabs, and marks where paragraphs end.
#pragma once

#include "editor/story/Story.h"

namespace qox::PDF::Editor {

void DrawHiddenSigns(const Page& page, const Story& story);  // above all that the page shows

}  // namespace qox::PDF::Editor
