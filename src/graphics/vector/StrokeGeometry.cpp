/*
 * Computes the points that a stroke's outline gets at one joint or one end, and appends them to
 * the caller's list. AddJoin first decides whether its side is the inside or the outside of the
 * turn; AddMiter and AddArc then do the work for both. The half width keeps its sign, which
 * decides the side that offsets lie on and the way arcs turn. Lengths are passed in and divided
 * by, so they must not be zero.
 */
#include "graphics/vector/StrokeGeometry.h"

#include <algorithm>
#include <numbers>
#include <optional>

namespace qox::inline Geometry {
namespace {

constexpr double kFull = 2 * std::numbers::pi;

// Of the lines through two pairs of points
std::optional<Point> Intersection(Point a, Point b, Point c, Point d) {
  const double turn = Cross(b - a, d - c);
  // Parallel lines have no single common point; AddMiter tells apart what that means.
  if (std::abs(turn) < 1e-30) return {};
  return a + (b - a) * (Cross(c - a, d - c) / turn);
}

// At right angles to a line, half the stroke's width away
Point Offset(Point from, Point to, double length, double width) {
  return Point{to.y - from.y, from.x - to.x} * (width / length);
}

}  // namespace

void StrokeGeometry::SetWidth(double width) noexcept {
  m_width = width / 2;
  m_abs_width = std::abs(m_width);
  m_sign = width < 0 ? -1 : 1;
}

// Arcs become lines that keep within an eighth of a device pixel.
double StrokeGeometry::ArcStep() const noexcept {
  // With a half width of 10 and a scale of 1 the step is about 0.31, so a half circle gets 9
  // points between its ends. The lower bound keeps the step above zero for very wide strokes,
  // where the quotient rounds to 1.
  return std::max(2 * std::acos(m_abs_width / (m_abs_width + 0.125 / scale)), 1e-3);
}

// Angles are taken after multiplying by the sign, because the points below are multiplied by the
// signed half width again. A positive width turns towards growing angles: from 135 to -135 degrees
// the difference is -270, which becomes 90. Both ends are added as given, not from the angle, so
// that they meet the edges exactly.
void StrokeGeometry::AddArc(Point center, Point from, Point to, std::vector<Point>& outline) const {
  const double start = std::atan2(from.y * m_sign, from.x * m_sign);
  double sweep = std::atan2(to.y * m_sign, to.x * m_sign) - start;
  if (m_sign > 0 && sweep < 0) sweep += kFull;
  if (m_sign < 0 && sweep > 0) sweep -= kFull;
  outline.push_back(center + from);
  const int points = static_cast<int>(std::abs(sweep) / ArcStep());
  for (int i = 1; i <= points; ++i) {
    const double angle = start + sweep * i / (points + 1);
    outline.push_back(center + Point{std::cos(angle), std::sin(angle)} * m_width);
  }
  outline.push_back(center + to);
}

// For an end at (0, 0), a next point at (10, 0) and a half width of 1, butt gives (0, 1) and (0,
// -1), square moves both to x = -1, and triangle puts (-1, 0) between them. The outward direction
// uses the absolute width, so it stays outward for negative ones.
void StrokeGeometry::AddCap(LineCap cap, Point end, Point next, double length, std::vector<Point>& outline) const {
  const Point side = Offset(end, next, length, m_width);
  if (cap == LineCap::round) return AddArc(end, side * -1, side, outline);
  const Point outward = (end - next) * (m_abs_width / length);
  const Point push = cap == LineCap::square ? outward : Point{};
  outline.push_back(end - side + push);
  if (cap == LineCap::triangle) outline.push_back(end + outward);
  outline.push_back(end + side + push);
}

void StrokeGeometry::AddJoin(Point a, Point b, Point c, double length1, double length2,
                             std::vector<Point>& outline) const {
  const Joint joint{a, b, c, Offset(a, b, length1, m_width), Offset(b, c, length2, m_width)};
  const Point b1 = b + joint.offset1, b2 = b + joint.offset2;
  const double turn = Cross(c - b, b - a);
  if (turn != 0 && (turn > 0) == (m_width > 0)) {
    // The inner corner may lie as far from b as the shorter line is long; beyond that AddMiter
    // falls back to b1 and b2. The bevel distance of 0 passed below is never read for this kind of
    // join.
    const double limit = std::max(std::min(length1, length2) / m_abs_width, inner_miter_limit);
    const double gap = Length(joint.offset1 - joint.offset2);
    const bool is_long = gap < length1 && gap < length2;
    if (inner_join == InnerJoin::miter || (inner_join != InnerJoin::bevel && is_long)) {
      return AddMiter(joint, LineJoin::miter_or_bevel, limit, 0, outline);
    }
    outline.push_back(b1);
    // With a line shorter than the gap, jag and round lead the outline through b itself instead of
    // straight from b1 to b2.
    if (inner_join != InnerJoin::bevel) outline.push_back(b);
    if (inner_join == InnerJoin::round) {
      AddArc(b, joint.offset2, joint.offset1, outline);
      outline.push_back(b);
    }
    return outline.push_back(b2);
  }

  // From b to the middle between b1 and b2: the whole half width when the line goes straight on,
  // about 0.71 of it at a right angle, 0 when it turns back.
  const double bevel_distance = Length((joint.offset1 + joint.offset2) * 0.5);
  if (line_join == LineJoin::round || line_join == LineJoin::bevel) {
    if (scale * (m_abs_width - bevel_distance) < m_width / 1024) {  // nobody would see an arc or a bevel
      const auto corner = Intersection(a + joint.offset1, b1, b2, c + joint.offset2);
      const bool is_near = corner && Length(*corner - b) <= m_abs_width * miter_limit;
      return outline.push_back(is_near ? *corner : b1);
    }
    if (line_join == LineJoin::round) return AddArc(b, joint.offset1, joint.offset2, outline);
    outline.push_back(b1);
    return outline.push_back(b2);
  }
  AddMiter(joint, line_join, miter_limit, bevel_distance, outline);
}

void StrokeGeometry::AddMiter(const Joint& j, LineJoin join, double limit, double bevel_distance,
                              std::vector<Point>& outline) const {
  const Point b1 = j.b + j.offset1, b2 = j.b + j.offset2;
  const double farthest = m_abs_width * limit;
  // With a half width of 1, the way (0, 0), (10, 0), (10, 10) has the edges y = -1 and x = 11.
  // They meet at (11, -1), 1.41 from b, so under a limit of 4 this one point is the whole join.
  const auto corner = Intersection(j.a + j.offset1, b1, b2, j.c + j.offset2);
  const double distance = corner ? Length(*corner - j.b) : 0;
  if (corner && distance <= farthest) return outline.push_back(*corner);
  const auto is_left = [](Point from, Point to, Point p) { return Cross(p - to, to - from) < 0; };
  if (!corner && is_left(j.a, j.b, b1) == is_left(j.b, j.c, b1)) return outline.push_back(b1);  // straight on

  if (join == LineJoin::miter_or_round) return AddArc(j.b, j.offset1, j.offset2, outline);
  if (join == LineJoin::miter_or_bevel) {
    outline.push_back(b1);
    return outline.push_back(b2);
  }
  if (corner) {
    // Cuts the miter so that its flat end is `farthest` away from b. With a half width of 1, a
    // limit of 4, a bevel distance of 0.1 and the corner at 10, the part is 3.9 / 9.9, or 0.39 of
    // the way to the corner.
    const double part = (farthest - bevel_distance) / (distance - bevel_distance);
    outline.push_back(b1 + (*corner - b1) * part);
    return outline.push_back(b2 + (*corner - b2) * part);
  }
  const double reach = limit * m_sign;  // the line turns back on itself
  // Both edges are prolonged past b by the limit in half widths, which gives a square end. The
  // sign in `reach` cancels that of the offsets.
  outline.push_back(b1 + Point{-j.offset1.y, j.offset1.x} * reach);
  outline.push_back(b2 + Point{j.offset2.y, -j.offset2.x} * reach);
}

}  // namespace qox::inline Geometry
