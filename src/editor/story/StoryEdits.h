// Finds out what the edits of a story change in the content of its page.
#pragma once

#include "editor/page/write/TextEdits.h"
#include "editor/story/Story.h"

namespace qox::PDF::Editor {

TextEdits GetTextEdits(const Story& story);

}  // namespace qox::PDF::Editor
