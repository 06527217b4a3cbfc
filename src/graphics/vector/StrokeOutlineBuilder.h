// Makes the outline of a pen's stroke while its points arrive. It is wider where the pen was pressed harder: from 0.6
// to 1.4 of its own width.
//
//   L0 ---- L1 ---- L2    an outline goes back along the left side, round the start, along the right side and round
//   P0 ---- P1 ---- P2    the end. It is a closed curve: its start, and two control points and an end for each part.
//   R0 ---- R1 ---- R2
#pragma once

#include <span>
#include <vector>

#include "base/values/Point.h"

namespace qox::inline Geometry {

class StrokeOutlineBuilder {
public:
  explicit StrokeOutlineBuilder(double width) noexcept : m_least(0.6 * width), m_most(1.4 * width) {}

  void AddPoint(Point point, double pressure);  // from 0 to 1
  std::vector<Point> GetOutline() const;
  // Of the last segments, ten points a side each. Without a cap, it ends straight.
  std::vector<Point> GetLastSegmentOutline(int segments, bool has_end_cap) const;

private:
  struct Sides {
    std::vector<Point> left, right;
    void Add(Point place, Point towards, double width);
  };
  double GetWidth(size_t point) const;  // as its pressure wants it
  std::span<const Point> LastPoints(size_t count) const { return std::span(m_points).last(count); }
  std::vector<Point> GetDot() const;

  const double m_least, m_most;
  std::vector<Point> m_points;
  std::vector<double> m_pressures;
  Sides m_sides;       // up to the point before the last one
  double m_width = 0;  // follows the pressure slowly
};

}  // namespace qox::inline Geometry
