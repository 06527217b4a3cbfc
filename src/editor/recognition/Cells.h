// The texts of neighbouring cells of a table may stand so close to each other that they were read as one line. Where a
// drawn rule stands between them, they are lines of their own, and those of one cell follow each other.
#pragma once

#include "editor/story/Story.h"

namespace qox::PDF::Editor {

void DivideCells(Story& story);         // before paragraphs are looked for
void DivideAlignedCells(Story& story);  // then those without rules: other rows show where they begin

}  // namespace qox::PDF::Editor
