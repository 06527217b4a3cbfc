// Places around a middle. Angles are degrees, clockwise from above.
#pragma once

#include "base/values/Point.h"
#include "layout/drawing/Shape.h"

namespace qox::Layout {

Point GetDirection(double angle);  // of the length 1

// A part of a ring, or of a circle where `inner` is 0. All lengths are units.
Shape MakeSector(Point middle, double inner, double outer, double begin, double sweep);

// From a place on the circle to the middle of a box that lies outwards from there, and touches it.
Point GetWayToBox(Vec size, double angle);

}  // namespace qox::Layout
