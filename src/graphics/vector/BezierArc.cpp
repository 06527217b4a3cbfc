/*
 * Turns an arc into the points of cubic curves, or of a line if it sweeps almost nothing. Build
 * does this for an upright ellipse around a centre, piece by piece from the start angle. The first
 * constructor passes its arguments on to it. The second derives centre, start and sweep from the
 * two end points, lets Build work around the origin, and then moves and turns the points into
 * place.
 */
#include "graphics/vector/BezierArc.h"

#include <algorithm>
#include <numbers>

namespace qox::inline Geometry {
namespace {

constexpr double kQuarter = std::numbers::pi / 2, kFull = 2 * std::numbers::pi;
constexpr double kNoPiece = 0.01;  // a rest that the piece before it takes in

// The angle from one direction to the other, which the sign of `side` tells
double AngleBetween(Point from, Point to, double side) {
  // Rounding can carry the cosine just past 1, where acos gives NaN.
  const double cosine = Dot(from, to) / std::sqrt(Dot(from, from) * Dot(to, to));
  return std::copysign(std::acos(std::clamp(cosine, -1., 1.)), side < 0 ? -1. : 1.);
}

}  // namespace

BezierArc::BezierArc(Point center, double rx, double ry, double start, double sweep) {
  Build(center, rx, ry, start, sweep);
}

void BezierArc::Build(Point center, double rx, double ry, double start, double sweep) {
  start = std::fmod(start, kFull);
  // One full turn at most: four pieces of three points and the start fill the 13 places.
  sweep = std::clamp(sweep, -kFull, kFull);
  const auto at = [=](double angle) { return center + Point{rx * std::cos(angle), ry * std::sin(angle)}; };
  m_points[0] = at(start);
  // The general way would divide by the sine of half the sweep, here next to 0. Two points make
  // Command report a line.
  if (std::abs(sweep) < 1e-10) {
    m_points[1] = at(start + sweep);
    m_count = 2;
    return;
  }
  m_count = 1;
  for (double rest = sweep; m_count < m_points.size();) {
    // A sweep of a quarter plus 0.005 thus stays one curve instead of leaving a sliver behind.
    const bool is_last = std::abs(rest) <= kQuarter + kNoPiece;
    const double piece = is_last ? rest : std::copysign(kQuarter, sweep);
    // The piece lies symmetrically to the x axis, then it is turned to its place.
    const double x = std::cos(piece / 2), y = std::sin(piece / 2), tx = (1 - x) * 4 / 3, ty = y - tx * x / y;
    const double sn = std::sin(start + piece / 2), cs = std::cos(start + piece / 2);
    // Two control points and the end; the start is the last point already stored. For a unit
    // quarter from angle 0 the controls come out at (1, 0.5523) and (0.5523, 1).
    for (const Point p : {Point{x + tx, -ty}, Point{x + tx, ty}, Point{x, y}}) {
      m_points[m_count++] = center + Point{rx * (p.x * cs - p.y * sn), ry * (p.x * sn + p.y * cs)};
    }
    if (is_last) break;
    start += piece;
    rest -= piece;
  }
}

BezierArc::BezierArc(Point from, double rx, double ry, double angle, bool is_large, bool is_sweep, Point to) {
  rx = std::abs(rx);
  ry = std::abs(ry);
  const double ca = std::cos(angle), sa = std::sin(angle);
  const Point half = (from - to) * 0.5;
  const Point p{ca * half.x + sa * half.y, ca * half.y - sa * half.x};  // from, seen from the middle along the axes

  // Above 1 the ellipse can't span both points. Radii of 1 for points 4 apart give 4, and the root
  // of it doubles them, so that they just reach.
  const double reach = p.x * p.x / (rx * rx) + p.y * p.y / (ry * ry);
  if (reach > 1) {
    rx *= std::sqrt(reach);
    ry *= std::sqrt(reach);
    m_has_good_radii = reach <= 10;
  }
  const double part = rx * rx * p.y * p.y + ry * ry * p.x * p.x;
  // Two ellipses pass through both points, and the sign picks the centre of one. After scaling the
  // difference is about 0 and may round below it, hence the max.
  const double factor = std::sqrt(std::max(0., (rx * rx * ry * ry - part) / part)) * (is_large == is_sweep ? -1 : 1);
  const Point center{factor * rx * p.y / ry, -factor * ry * p.x / rx};

  const Point u{(p.x - center.x) / rx, (p.y - center.y) / ry}, v{(-p.x - center.x) / rx, (-p.y - center.y) / ry};
  const double start = AngleBetween({1, 0}, u, u.y);
  double sweep = AngleBetween(u, v, Cross(u, v));
  // AngleBetween gives the short way; the flag sets the direction. A quarter forwards becomes
  // three quarters backwards.
  if (!is_sweep && sweep > 0) sweep -= kFull;
  if (is_sweep && sweep < 0) sweep += kFull;

  Build({}, rx, ry, start, sweep);
  const Point middle = (from + to) * 0.5;
  for (size_t i = 0; i < m_count; ++i) {
    const Point q = m_points[i] + center;
    m_points[i] = middle + Point{ca * q.x - sa * q.y, sa * q.x + ca * q.y};
  }
  // Rounding would leave small gaps to the neighbours in a path, so the ends are set exactly.
  m_points[0] = from;
  m_points[m_count - 1] = to;
}

}  // namespace qox::inline Geometry
