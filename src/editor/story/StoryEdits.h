// Finds out what the edits of a story change in the content of its page.
#pragma once

#include "editor/page/write/TextEdits.h"
#include "editor/story/Story.h"

namespace qox::PDF::Editor {

// The marks are in the order of their positions.
TextEdits GetTextEdits(const Story& story, std::vector<TextMark> marks = {});

}  // namespace qox::PDF::Editor
