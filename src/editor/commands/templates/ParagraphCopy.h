// Repeats a paragraph of a story, with all that its letters look like.
#pragma once

#include "editor/fonts/FontChoice.h"
#include "editor/story/Story.h"

namespace qox::PDF::Editor {

// Right behind the second one, which is in the same frame. Its lines are still to be set. False: it lacks letters that
// no font has.
bool CopyParagraph(Story& story, size_t paragraph, size_t behind, FontChoice& fonts);

}  // namespace qox::PDF::Editor
