// A part of a path whose points all differ, with the length of each line.
#pragma once

#include <span>
#include <vector>

#include "base/values/Point.h"

namespace qox::inline Geometry {

class MeasuredPath {
public:
  // Of points closer than 1e-8 only the first one stays. Then `shortening` is cut from the end of the path.
  void Assign(std::span<const Point> points, bool is_closed, double shortening = 0);

  size_t Size() const noexcept { return m_points.size(); }
  bool IsClosed() const noexcept { return m_is_closed; }
  size_t LineCount() const noexcept { return m_lengths.size(); }
  Point At(size_t i) const noexcept { return m_points[i < m_points.size() ? i : i - m_points.size()]; }
  double LengthAfter(size_t i) const noexcept { return m_lengths[i]; }
  double Length() const noexcept;

private:
  void Shorten(double length);

  std::vector<Point> m_points;
  std::vector<double> m_lengths;  // from a point to the next one; of a closed path also from the last to the first
  bool m_is_closed = false;
};

}  // namespace qox::inline Geometry
