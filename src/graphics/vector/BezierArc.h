// Arcs of ellipses as at most four cubic curves.
#pragma once

#include <array>
#include <span>

#include "base/values/Point.h"
#include "graphics/vector/PathCodes.h"

namespace qox::inline Geometry {

class BezierArc {
public:
  // Around a centre; angles in radians
  BezierArc(Point center, double rx, double ry, double start, double sweep);
  // From one point to another, as SVG paths describe it. The ellipse's x axis is turned by `angle`.
  BezierArc(Point from, double rx, double ry, double angle, bool is_large, bool is_sweep, Point to);

  // False when the radii fell short of the distance by far: callers draw a line instead.
  bool HasGoodRadii() const noexcept { return m_has_good_radii; }
  // The start, then what belongs to the command: the points of curves, or the end of a line
  std::span<const Point> Points() const noexcept { return {m_points.data(), m_count}; }
  VertexCommand Command() const noexcept { return m_count == 2 ? VertexCommand::line_to : VertexCommand::cubic_to; }

private:
  void Build(Point center, double rx, double ry, double start, double sweep);

  std::array<Point, 13> m_points;
  size_t m_count = 0;
  bool m_has_good_radii = true;
};

}  // namespace qox::inline Geometry
