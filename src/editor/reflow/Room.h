// How much room there is for more lines.
#pragma once

#include "editor/story/Story.h"

namespace qox::PDF::Editor {

// How many lines have room below the paragraph
uint32_t CountFreeLines(const Story& story, const Paragraph& paragraph);

}  // namespace qox::PDF::Editor
