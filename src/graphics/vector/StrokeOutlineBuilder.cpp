/*
 * Collects pen points and keeps a left and a right side point for those whose direction is
 * settled. A point's direction depends on its successor, so AddPoint extends the sides only up to
 * the last point but one, and GetOutline adds the rest to a copy. Join then lays a smooth curve
 * through each side and connects them into one closed outline. Both sides must stay equally long,
 * since their points belong together in pairs.
 */
#include "graphics/vector/StrokeOutlineBuilder.h"

#include <algorithm>
#include <cmath>

namespace qox::inline Geometry {
namespace {

// A smooth curve through all points.
std::vector<Point> MakeCurve(std::span<const Point> points) {
  if (points.size() < 2) return {};
  std::vector<Point> curve{points[0]};
  for (size_t i = 1; i < points.size(); ++i) {
    const Point before = points[i < 2 ? 0 : i - 2], after = points[std::min(i + 1, points.size() - 1)];
    // Control points lie a sixth of the way between a point's neighbours away from it, so the
    // curve passes through without a kink. For x = 0, 6, 12 the first part has controls at 1 and
    // 4, the second at 8 and 11. At the ends the point itself replaces the missing neighbour.
    curve.push_back(points[i - 1] + (points[i] - before) * (1. / 6));
    curve.push_back(points[i] - (after - points[i - 1]) * (1. / 6));
    curve.push_back(points[i]);
  }
  return curve;
}

// The two control points of the way from one side to the other: a round cap as long as the stroke is wide, or straight.
void Connect(Point from, Point to, bool is_round, std::vector<Point>& outline) {
  const Point out{to.y - from.y, from.x - to.x}, middle = (from + to) * 0.5;
  outline.push_back(is_round ? from + out : middle);
  outline.push_back(is_round ? to + out : middle);
}

std::vector<Point> Join(std::span<const Point> left_side, std::span<const Point> right_side, bool has_start_cap,
                        bool has_end_cap) {
  const std::vector<Point> left = MakeCurve(left_side), right = MakeCurve(right_side);
  if (left.empty() || right.empty()) return {};
  // Reading a cubic curve's points backwards gives the same curve. With n points a side the
  // outline has 6n + 1 points, the last equal to the first.
  std::vector<Point> outline(left.rbegin(), left.rend());
  Connect(left.front(), right.front(), has_start_cap, outline);
  outline.insert(outline.end(), right.begin(), right.end());
  Connect(right.back(), left.back(), has_end_cap, outline);
  outline.push_back(left.back());
  return outline;
}

}  // namespace

void StrokeOutlineBuilder::Sides::Add(Point place, Point towards, double width) {
  const Point way = towards - place;
  const double length = std::hypot(way.x, way.y);
  // Without a direction there are no sides, so neither list grows.
  if (length == 0) return;
  const Point half = way * (width / 2 / length);
  left.push_back({place.x - half.y, place.y + half.x});
  right.push_back({place.x + half.y, place.y - half.x});
}

double StrokeOutlineBuilder::GetWidth(size_t point) const {
  // Squaring makes light pressure count less, and the polynomial flattens both ends. A pressure of
  // 0.5 gives a share of 0.25 and then 0.156, which is 0.725 of the pen's width.
  const double share = std::clamp(m_pressures[point] * m_pressures[point], 0., 1.);
  return m_least + (m_most - m_least) * (3 - 2 * share) * share * share;
}

void StrokeOutlineBuilder::AddPoint(Point point, double pressure) {
  m_points.push_back(point);
  m_pressures.push_back(pressure);
  const double wanted = GetWidth(m_points.size() - 1);
  if (m_points.size() < 4) {
    m_width = wanted;
    return;
  }
  const std::vector<Point> curve = MakeCurve(LastPoints(4));
  // Four points make ten curve points, with the given ones at 0, 3, 6 and 9. The fourth point
  // settles the first three at once; after that each new one settles only its predecessor, at 6.
  if (m_points.size() == 4) {
    m_sides.Add(curve[0], curve[1], m_width);
    m_sides.Add(curve[3], curve[4], m_width);
  }
  m_sides.Add(curve[6], curve[7], m_width);
  // Must follow the Add above: the new width belongs to the point just added, whose sides come
  // with the next one.
  m_width = 0.25 * m_width + 0.75 * wanted;
}

std::vector<Point> StrokeOutlineBuilder::GetDot() const {
  constexpr double kArc = 0.551915024494;  // how far the control points of a quarter of a circle are
  constexpr Point kCircle[] = {{0, 1},      {kArc, 1},   {1, kArc}, {1, 0},     {1, -kArc}, {kArc, -1}, {0, -1},
                               {-kArc, -1}, {-1, -kArc}, {-1, 0},   {-1, kArc}, {-kArc, 1}, {0, 1}};
  std::vector<Point> dot;
  for (const Point& place : kCircle) dot.push_back(m_points[0] + place * (GetWidth(0) / 2));
  return dot;
}

std::vector<Point> StrokeOutlineBuilder::GetOutline() const {
  const size_t count = m_points.size();
  if (count == 0) return {};
  if (count == 1) return GetDot();
  Sides sides = m_sides;
  const std::vector<Point> curve = MakeCurve(LastPoints(std::min<size_t>(count, 4)));
  double width = 0.25 * m_width + 0.75 * GetWidth(count - 1);
  if (count < 4) sides.Add(curve[0], curve[1], GetWidth(0));
  if (count == 3) {
    sides.Add(curve[3], curve[4], GetWidth(0));
    width = 0.75 * GetWidth(2) + 0.25 * (0.75 * GetWidth(1) + 0.25 * GetWidth(0));
  }
  // Nothing follows the last point, so its sides stand at the control point before it, a sixth of
  // the last step back, and look towards it.
  sides.Add(curve[curve.size() - 2], curve.back(), width);
  const std::vector<Point> outline = Join(sides.left, sides.right, true, true);
  return outline.empty() ? GetDot() : outline;  // the pen may not have moved
}

// With 25 known points and 2 segments, the last 20 are used and the start is straight. With 15,
// all are used and the start gets its cap. Fewer than two points give an empty outline.
std::vector<Point> StrokeOutlineBuilder::GetLastSegmentOutline(int segments, bool has_end_cap) const {
  const size_t wanted = 10 * static_cast<size_t>(std::max(segments, 0)), known = m_sides.left.size();
  const size_t count = std::min(wanted, known);
  return Join(std::span(m_sides.left).last(count), std::span(m_sides.right).last(count), known < wanted, has_end_cap);
}

}  // namespace qox::inline Geometry
