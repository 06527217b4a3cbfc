// Curves become straight lines that keep within half a device pixel of them.
#pragma once

#include <vector>

#include "base/values/Point.h"

namespace qox::inline Geometry {

class CurveFlattener {
public:
  // Device pixels in a unit of the path
  void SetScale(double scale) noexcept { m_scale = scale; }
  // How much a line may turn against the next one, in radians; wide strokes show it. Below 0.01: any.
  void SetAngleTolerance(double radians) noexcept { m_angle_tolerance = radians; }

  // A cubic curve that turns by more than this, in radians, keeps its peak as a corner. 0: it doesn't.
  void SetCuspLimit(double radians) noexcept { m_cusp_limit = radians; }
  // Steps of equal size along the curve's parameter, instead of more lines where it bends
  void SetEvenSteps(bool on) noexcept { m_has_even_steps = on; }

  // Both append the points behind the start; the last one is the curve's end.
  void AddConic(Point start, Point control, Point end, std::vector<Point>& points);
  void AddCubic(Point start, Point control1, Point control2, Point end, std::vector<Point>& points);

private:
  template <class Recursion>
  void Split(Point end, std::vector<Point>& points, Recursion recursion);
  void SplitConic(Point a, Point b, Point c, int level);
  void SplitCubic(Point a, Point b, Point c, Point d, int level);
  bool IsFlat(double distance, double length2) const { return distance * distance <= m_tolerance * length2; }

  double m_scale = 1, m_angle_tolerance = 0, m_cusp_limit = 0;
  bool m_has_even_steps = false;

  double m_tolerance = 0;  // squared
  int m_steps = 0;
  std::vector<Point>* m_points = nullptr;
};

}  // namespace qox::inline Geometry
