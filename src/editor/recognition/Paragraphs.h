// Finds out which lines of a story are one paragraph, and how that is set.
#pragma once

#include <optional>

#include "base/values/Rect.h"
#include "editor/recognition/MarkReader.h"

namespace qox::PDF::Editor {

void FindParagraphs(Story& story, const MarkReader& marks);

constexpr double kLeastMargin = 18;
Rect ToFrame(const Rect& box, Point along);  // along a line and across it
// Where a line has to end that nothing else tells it of: at what stands beside it, or at the margin. As it is read.
// Without a margin, it is as wide as the one on the other side.
double GetFarLimit(const Story& story, size_t line, std::optional<double> margin = {});
double GetNearLimit(const Story& story, size_t line);  // the same of the edge on which it begins
// The place, or that of an upright rule before it, which stands beside all of the lines, as those of tables do
double StopAtRule(const Story& story, uint32_t first_line, uint32_t end_line, double far);
double GetUsualBlank(const TextLine& line);     // 0: it has none
double MeasureFirstWord(const TextLine& line);  // at full size
// How far before the begin of the line above it may end: the last word of a text whose first line is indented does so
double GetMostIndent(const TextLine& line);

}  // namespace qox::PDF::Editor
