/*
 * Answers hit tests by plain arithmetic on points: the distance to an outline, whether a shape
 * holds a point, and whether lines, segments and an ellipse meet. The functions keep no state and
 * can be called in any order. DistancePointEllipse folds its input into one quadrant with the long
 * axis along x, lets DistanceInQuadrant solve that case, and undoes the folding on the nearest
 * point.
 */
#include "base/values/PlaneGeometry.h"

#include <algorithm>
#include <utility>

namespace qox {
namespace {

// Within the bounding box of a segment.
bool IsBetween(Point point, Point a, Point b) {
  return point.x >= std::min(a.x, b.x) && point.x <= std::max(a.x, b.x) && point.y >= std::min(a.y, b.y) &&
         point.y <= std::max(a.y, b.y);
}

// The point lies in the first quadrant, and a > b.
EllipseDistance DistanceInQuadrant(Point p, double a, double b, double tolerance, int max_iterations) {
  if (p.x == 0) return {std::abs(p.y - b), {0, b}};
  if (p.y == 0) {
    // On the long axis the end (a, 0) is nearest only from (a * a - b * b) / a outward. With a = 5
    // and b = 3 that is 3.2; for p.x = 1.6 the nearest point has x = 25 * 1.6 / 16 = 2.5.
    if (a - b * b / a <= p.x) return {std::abs(p.x - a), {a, 0}};
    const double x = a * a * p.x / (a * a - b * b);
    const Point nearest{x, b * std::sqrt(std::abs(1 - x / a * (x / a)))};
    return {Length(nearest - p), nearest};
  }
  // Newton's method on t. This start makes y equal to 1, so excess begins at x * x and t climbs
  // toward the root from below. p.y is above zero here, which keeps from_y above zero too.
  double t = (p.y - b) * b;
  for (int i = 0; i < max_iterations; ++i) {
    const double from_y = t + b * b, from_x = t + a * a;
    const double y = b * p.y / from_y, x = a * p.x / from_x;  // on the unit circle when t is right
    const double excess = x * x + y * y - 1;
    const double step = excess / (2 * (y * y / from_y + x * x / from_x));
    if (excess < tolerance || step < tolerance) {
      const Point nearest{a * x, b * y};
      return {Length(nearest - p), nearest, i};
    }
    t += step;
  }
  return {1000, {}, -1};
}

}  // namespace

EllipseDistance DistancePointEllipse(double x, double y, double a, double b, double tolerance, int max_iterations) {
  if (std::abs(a - b) < tolerance) return {std::abs(std::hypot(x, y) - a), {}};
  const auto fold = [tolerance](double v) { return std::abs(v) > tolerance ? std::abs(v) : 0; };
  // Coordinates within the tolerance become exactly 0, so that the axis cases of
  // DistanceInQuadrant catch them; the sign tests below use the same limit.
  Point folded{fold(x), fold(y)};
  const bool is_upright = a < b;
  if (is_upright) {
    std::swap(folded.x, folded.y);
    std::swap(a, b);
  }
  EllipseDistance result = DistanceInQuadrant(folded, a, b, tolerance, max_iterations);
  if (is_upright) std::swap(result.nearest.x, result.nearest.y);
  if (x < -tolerance) result.nearest.x = -result.nearest.x;
  if (y < -tolerance) result.nearest.y = -result.nearest.y;
  return result;
}

double DistancePointSegment(Point start, Point end, Point point) {
  const Point segment = end - start;
  const double square = Dot(segment, segment);
  // Past either end the nearest point is that end: for (0, 0) to (4, 0) and the point (6, 3), t =
  // 24 / 16 is cut to 1.
  const double t = square == 0 ? 0 : std::clamp(Dot(point - start, segment) / square, 0.0, 1.0);
  return Length(start + segment * t - point);
}

bool PointInPolygon(std::span<const Point> polygon, Point point) {
  bool is_inside = false;
  for (size_t i = 0; i < polygon.size(); ++i) {
    const Point a = polygon[i], b = polygon[i ? i - 1 : polygon.size() - 1];
    // One end must be above the point and the other not, so a vertex shared by two edges is not
    // counted twice and a horizontal edge never reaches the division.
    if ((a.y > point.y) != (b.y > point.y) && (point.y - a.y) * (b.x - a.x) / (b.y - a.y) + a.x > point.x)
      is_inside = !is_inside;
  }
  return is_inside;
}

bool PointInTriangle(Point a, Point b, Point c, Point point) {
  const auto is_left = [point](Point from, Point to) {
    return (point.x - to.x) * (to.y - from.y) - (point.y - to.y) * (to.x - from.x) < 0;
  };
  const bool side = is_left(a, b);
  return is_left(b, c) == side && is_left(c, a) == side;
}

std::optional<Point> LineIntersection(Point a, Point b, Point c, Point d) {
  const Point ab = b - a, cd = d - c;
  const double determinant = cd.y * ab.x - cd.x * ab.y;
  if (std::abs(determinant) < 1e-30) return {};
  return a + ab * (((a.y - c.y) * cd.x - (a.x - c.x) * cd.y) / determinant);
}

bool SegmentsIntersect(Point p1, Point p2, Point q1, Point q2) {
  // A zero vector would make both cross products below 0 and leave only bounding boxes to decide,
  // so segments without length are settled first.
  if (p1 == p2) return p1 == q1 || p1 == q2;
  if (q1 == q2) return q1 == p1 || q1 == p2;
  const Point p = p2 - p1, q = q2 - q1;
  if (Cross(p, q1 - p1) == 0 && Cross(p, q2 - p1) == 0) return IsBetween(q1, p1, p2) || IsBetween(p1, q1, q2);
  const double d = Cross(p, q);
  if (std::abs(d) < 1e-30) return false;
  const double along_p = Cross(q1 - p1, q) / d, along_q = Cross(q1 - p1, p) / d;
  return along_p >= 0 && along_p <= 1 && along_q >= 0 && along_q <= 1;
}

bool SegmentIntersectsEllipse(Point p1, Point p2, Point semi_axes) {
  const auto [a, b] = semi_axes;
  if (p1.x == p2.x) {
    const double square = 1 - p1.x / a * (p1.x / a);
    if (square < 0) return false;
    const double height = b * std::sqrt(square);
    const auto [low, high] = std::minmax(p1.y, p2.y);
    return (height > low && height < high) || (-height > low && -height < high);
  }
  const double m = (p2.y - p1.y) / (p2.x - p1.x);
  const double c = p1.y - m * p1.x;
  // The line y = m * x + c put into the ellipse equation. With semi-axes 5 and 3, the segment (0,
  // 0) to (6, 0) gives 9, 0 and -225, hence x = 5 or -5, and 5 lies on it.
  const double square = m * m * a * a + b * b, linear = 2 * m * c * a * a, constant = a * a * (c * c - b * b);
  const double discriminant = linear * linear - 4 * square * constant;
  if (discriminant < 0) return false;
  for (const double root : {std::sqrt(discriminant), -std::sqrt(discriminant)}) {
    const double x = (-linear + root) / (2 * square);
    if (IsBetween({x, m * x + c}, p1, p2)) return true;
  }
  return false;
}

}  // namespace qox
