// A curve is cut in halves until each part is flat. The cubic curve from a to d with the control points b and c:
//
//   ab = (a + b) / 2     abc = (ab + bc) / 2     middle = (abc + bcd) / 2
//   bc = (b + c) / 2     bcd = (bc + cd) / 2     halves: a, ab, abc, middle and middle, bcd, cd, d
//   cd = (c + d) / 2
//
// The distance of b from the chord is |(b - d) x (d - a)| / |d - a|. A part is flat when those of b and c together are
// at most half a device pixel; to save the roots, both sides are squared:
//
//   (|(b - d) x (d - a)| + |(c - d) x (d - a)|)^2 <= (0.5 / scale)^2 |d - a|^2
#include "graphics/vector/CurveFlattener.h"

#include <algorithm>
#include <numbers>

#include "base/core/Rounding.h"

namespace qox::inline Geometry {
namespace {

constexpr int kMostLevels = 32;
constexpr int kMostSteps = 0x40000;  // for one curve
constexpr double kOnLine = 1e-30;
constexpr double kFarthest = 1e7;  // in device pixels: no picture is as large

// Curves that lead beyond all pictures, or to no place at all, would take many lines and show none of them.
bool IsNear(std::initializer_list<Point> points, double scale) {
  return std::ranges::all_of(
      points, [=](Point p) { return std::abs(p.x) * scale < kFarthest && std::abs(p.y) * scale < kFarthest; });
}

Point Middle(Point a, Point b) { return (a + b) * 0.5; }

double Distance2(Point a, Point b) { return Dot(a - b, a - b); }

double Angle(Point from, Point to) { return std::atan2(to.y - from.y, to.x - from.x); }

// Between two directions, up to pi
double Turn(double a, double b) {
  const double turn = std::abs(a - b);
  return turn >= std::numbers::pi ? 2 * std::numbers::pi - turn : turn;
}

// A control point on the line through start and end: where it lies along the chord, and how far off it.
struct Overshoot {
  double position, distance2;
  bool IsInside() const { return position > 0 && position < 1; }
};
Overshoot GetOvershoot(Point control, Point start, Point end) {
  const Point chord = end - start;
  const double t = Dot(control - start, chord) / Dot(chord, chord);
  return {t, Distance2(control, t <= 0 ? start : t >= 1 ? end : start + chord * t)};
}

// `outline` is the length of the control polygon.
template <class Curve>
void AddSteps(double outline, double scale, Point end, std::vector<Point>& points, Curve curve) {
  const int steps = std::clamp(RoundHalfAway(outline * 0.25 * scale), 4, kMostSteps);
  for (int i = 1; i < steps; ++i) points.push_back(curve(static_cast<double>(i) / steps));
  points.push_back(end);
}

}  // namespace

void CurveFlattener::AddConic(Point a, Point b, Point c, std::vector<Point>& points) {
  if (!IsNear({a, b, c}, m_scale)) return points.push_back(c);
  if (m_has_even_steps) {
    return AddSteps(Length(b - a) + Length(c - b), m_scale, c, points, [=](double t) {
      const double u = 1 - t;
      return a * (u * u) + b * (2 * u * t) + c * (t * t);
    });
  }
  Split(c, points, [=, this] { SplitConic(a, b, c, 0); });
}

void CurveFlattener::AddCubic(Point a, Point b, Point c, Point d, std::vector<Point>& points) {
  if (!IsNear({a, b, c, d}, m_scale)) return points.push_back(d);
  if (m_has_even_steps) {
    return AddSteps(Length(b - a) + Length(c - b) + Length(d - c), m_scale, d, points, [=](double t) {
      const double u = 1 - t;
      return a * (u * u * u) + b * (3 * u * u * t) + c * (3 * u * t * t) + d * (t * t * t);
    });
  }
  Split(d, points, [=, this] { SplitCubic(a, b, c, d, 0); });
}

template <class Recursion>
void CurveFlattener::Split(Point end, std::vector<Point>& points, Recursion recursion) {
  const size_t before = points.size();
  m_tolerance = 0.25 / (m_scale * m_scale);
  m_points = &points;
  m_steps = 0;
  recursion();
  if (m_steps > kMostSteps) points.resize(before);
  points.push_back(end);
}

void CurveFlattener::SplitConic(Point a, Point b, Point c, int level) {
  if (level > kMostLevels || m_steps > kMostSteps) return;
  ++m_steps;
  const Point ab = Middle(a, b), bc = Middle(b, c), middle = Middle(ab, bc), chord = c - a;
  const double distance = std::abs(Cross(b - c, chord));
  if (distance > kOnLine) {
    if (IsFlat(distance, Dot(chord, chord)) &&
        (m_angle_tolerance < 0.01 || Turn(Angle(b, c), Angle(a, b)) < m_angle_tolerance)) {
      return m_points->push_back(middle);
    }
  } else {
    const Overshoot o = a == c ? Overshoot{0, Distance2(a, b)} : GetOvershoot(b, a, c);
    if (o.IsInside()) return;
    if (o.distance2 < m_tolerance) return m_points->push_back(b);
  }
  SplitConic(a, ab, middle, level + 1);
  SplitConic(middle, bc, c, level + 1);
}

void CurveFlattener::SplitCubic(Point a, Point b, Point c, Point d, int level) {
  if (level > kMostLevels || m_steps > kMostSteps) return;
  ++m_steps;
  const Point ab = Middle(a, b), bc = Middle(b, c), cd = Middle(c, d);
  const Point abc = Middle(ab, bc), bcd = Middle(bc, cd), middle = Middle(abc, bcd), chord = d - a;
  const double distance_b = std::abs(Cross(b - d, chord)), distance_c = std::abs(Cross(c - d, chord));
  const bool is_b_off = distance_b > kOnLine, is_c_off = distance_c > kOnLine;

  if (!is_b_off && !is_c_off) {
    const bool is_loop = a == d;
    const Overshoot ob = is_loop ? Overshoot{0, Distance2(a, b)} : GetOvershoot(b, a, d);
    const Overshoot oc = is_loop ? Overshoot{0, Distance2(d, c)} : GetOvershoot(c, a, d);
    if (ob.IsInside() && oc.IsInside()) return;
    const bool is_b_farther = ob.distance2 > oc.distance2;
    if ((is_b_farther ? ob : oc).distance2 < m_tolerance) return m_points->push_back(is_b_farther ? b : c);
  } else if (IsFlat((is_b_off ? distance_b : 0) + (is_c_off ? distance_c : 0), Dot(chord, chord))) {
    if (m_angle_tolerance < 0.01) return m_points->push_back(bc);
    const double between = Angle(b, c);
    const double turn_b = is_b_off ? Turn(between, Angle(a, b)) : 0;
    const double turn_c = is_c_off ? Turn(Angle(c, d), between) : 0;
    if (turn_b + turn_c < m_angle_tolerance) {
      if (is_b_off && is_c_off) return m_points->push_back(bc);
      m_points->push_back(b);
      return m_points->push_back(c);
    }
    if (m_cusp_limit != 0 && turn_b > m_cusp_limit) return m_points->push_back(b);
    if (m_cusp_limit != 0 && turn_c > m_cusp_limit) return m_points->push_back(c);
  }
  SplitCubic(a, ab, abc, middle, level + 1);
  SplitCubic(middle, bcd, cd, d, level + 1);
}

}  // namespace qox::inline Geometry
