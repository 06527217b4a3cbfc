// Puts the lines of columns that are read by turns behind each other, so that their paragraphs are whole.
#pragma once

#include "editor/story/Story.h"

namespace qox::PDF::Editor {

void OrderLines(std::vector<TextLine>& lines);

}  // namespace qox::PDF::Editor
