// Lets the words of a paragraph flow from line to line.
#pragma once

#include "editor/story/Story.h"

namespace qox::PDF::Editor {

// From the line on, up to one that begins with the same word as before. When the words need more lines than there is
// room for, all letters of the paragraph become smaller, down to `smallest`. False: even that doesn't help.
bool FlowParagraph(Story& story, size_t paragraph, uint32_t line, double smallest);

// One letter behind the other. Blanks become wider by `stretch`.
void PlaceLetters(TextLine& line, double begin, double stretch);
void PlaceWithTabs(TextLine& line);
double MeasureLetters(const TextLine& line);  // at full size
void TrimBlanks(TextLine& line);

}  // namespace qox::PDF::Editor
