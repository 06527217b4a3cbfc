// Finds out which lines of a story are one paragraph, and how that is set.
#pragma once

#include "editor/story/Story.h"

namespace qox::PDF::Editor {

void FindParagraphs(Story& story);

}  // namespace qox::PDF::Editor
