// Finds out what the edits of a story change in the content of its page.
#pragma once

#include "editor/page/write/TextEdits.h"
#include "editor/story/Story.h"

namespace qox::PDF::Editor {

// Whether a code shows nothing. Such codes are no letters, and go with the one in front.
bool IsBlankCode(const Font& font, uint32_t code);

// With a mark for each paragraph
TextEdits GetTextEdits(const Story& story, const std::vector<TextMark>& marks = {});

}  // namespace qox::PDF::Editor
