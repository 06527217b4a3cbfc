// How much room there is for lines that become longer, and for more of them.
#pragma once

#include "editor/story/Story.h"

namespace qox::PDF::Editor {

// Where a line that stands alone has to end: at what stands beside it, or at the margin
double GetRightLimit(const Story& story, size_t line);
// How many lines have room below the paragraph
uint32_t CountFreeLines(const Story& story, const Paragraph& paragraph);

}  // namespace qox::PDF::Editor
