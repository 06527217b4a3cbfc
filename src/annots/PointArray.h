// Points as annotations have them: arrays of numbers, x and y in turns.
#pragma once

#include <vector>

#include "base/values/Point.h"
#include "base/values/Rect.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF {

std::vector<Point> ReadPoints(const SDF::Obj* numbers);  // none of anything but an array; half a point is none
// The array grows as far as needed, with zeros; an error when that is absurdly far.
void PutPoint(SDF::Obj& numbers, uint32_t index, Point point);

// Where the point goes when one rectangle becomes the other. What had no size is moved, not scaled.
Point MovePoint(Point point, const Rect& from, const Rect& to);

inline Point MiddleOf(Point a, Point b) { return (a + b) * 0.5; }
void AddPoint(Rect& box, Point point);
void Join(Rect& box, const Rect& other);
Rect InsideOf(const Rect& rect, double border);    // the rectangle itself when nothing is inside
Rect BoxAround(const std::vector<Point>& points);  // zeros when there are none

}  // namespace qox::PDF
