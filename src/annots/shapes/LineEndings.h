// The endings of lines: arrows, squares, bars and the like.
#pragma once

#include "annots/shapes/ShapePaint.h"

namespace qox::PDF {

LineEnding ReadLineEnding(const SDF::Obj* name);  // none when there is no name
const char* GetLineEndingName(LineEnding ending);

// Draws what the line from one point to the other has at its end, and returns the rectangle of both. It has the width
// and the colours of the paint.
Rect DrawLineEnding(Point from, Point end, LineEnding ending, ShapePaint& paint, ElementBuilder& builder);

// Whether the line has to end earlier by its width, so that the ending reaches just as far as the line would.
inline bool IsWide(LineEnding ending) { return ending <= LineEnding::closed_arrow; }
void ShortenForEndings(Point& start, Point& end, double width, LineEnding at_start, LineEnding at_end);

}  // namespace qox::PDF
