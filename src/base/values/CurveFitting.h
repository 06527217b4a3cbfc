// Smooth curves through points, by P. J. Schneider's "An Algorithm for Automatically Fitting Digitized Curves".
#pragma once

#include <array>
#include <span>
#include <vector>

#include "base/values/Point.h"

namespace qox {

using BezierSegment = std::array<Point, 4>;  // the ends, and two control points between them

// Appends segments that follow the points. Tangents have unit length, each points from its end to the inside. The
// tolerance is that of squared distances.
void FitCurve(std::span<const Point> points, Point start_tangent, Point end_tangent, double tolerance,
              std::vector<BezierSegment>& segments);

}  // namespace qox
