// Shapes that are kept as text: the paths of SVG without its arcs and quadratic curves, and with braces that change how
// they are drawn, such as {s:FFFF0000} for red lines.
#pragma once

#include <vector>

#include "base/core/StringRef.h"
#include "layout/drawing/Shape.h"

namespace qox::Layout {

// A number in the text is a point. Each change of the look begins another shape. Raises an error for letters that name
// no step.
std::vector<Shape> ReadPathText(StringRef text);

// Scales a path evenly, so that its larger side has this length, and moves its middle to the pen.
void FitAroundPen(Shape& shape, Points size);

}  // namespace qox::Layout
