// Finds out which lines of a story are one paragraph, and how that is set.
#pragma once

#include "base/values/Rect.h"
#include "editor/story/Story.h"

namespace qox::PDF::Editor {

void FindParagraphs(Story& story);

constexpr double kLeastMargin = 18;
Rect ToFrame(const Rect& box, Point along);  // along a line and across it
// Where a line has to end that nothing else tells it of: at what stands beside it, or at the margin
double GetRightLimit(const Story& story, size_t line);
double MeasureFirstWord(const TextLine& line);  // at full size

}  // namespace qox::PDF::Editor
