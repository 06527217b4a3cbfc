// Whether the pointer hits a shape. Ellipses are centred at the origin, with `a` along x and `b` along y.
#pragma once

#include <cstddef>
#include <optional>
#include <span>

#include "base/values/Point.h"

namespace qox {

struct EllipseDistance {
  double distance;
  Point nearest;           // unknown for a circle
  int num_iterations = 0;  // -1: not found within the limit; the distance is then 1000
};
EllipseDistance DistancePointEllipse(double x, double y, double a, double b, double tolerance, int max_iterations);

double DistancePointSegment(Point start, Point end, Point point);
bool PointInPolygon(std::span<const Point> polygon, Point point);  // by the even-odd rule
bool PointInTriangle(Point a, Point b, Point c, Point point);
// Where the lines through a and b, and through c and d, meet; nothing when they are parallel.
std::optional<Point> LineIntersection(Point a, Point b, Point c, Point d);
bool SegmentsIntersect(Point p1, Point p2, Point q1, Point q2);
bool SegmentIntersectsEllipse(Point p1, Point p2, Point semi_axes);  // crosses its line

}  // namespace qox
