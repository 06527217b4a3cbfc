// A rubber for strokes drawn by hand.
#pragma once

#include "base/values/Point.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF {

// Takes away what lies in the band around the way between two points, which reaches `width` beyond it on all sides.
// Strokes that it crosses become two: the second one comes after all others. `thickness` may be null; it has an array
// for each stroke, too, with a number for each point. True when there was anything to erase.
bool EraseInk(SDF::Obj& strokes, SDF::Obj* thickness, Point from, Point to, double width);

}  // namespace qox::PDF
