// Lines and areas through points of a chart.
#pragma once

#include <vector>

#include "base/values/Point.h"
#include "layout/drawing/Shape.h"

namespace qox::Layout {

class ChartPath {
public:
  explicit ChartPath(bool is_smooth) : m_is_smooth(is_smooth) {}

  void Add(Point point) { m_points.push_back(point); }    // in units, from the pen
  void EndPiece() { m_ends.push_back(m_points.size()); }  // where a value is missing

  Shape MakeLine() const;  // a piece of one point gives nothing
  // Between this path and the one below, which has as many points.
  Shape MakeArea(const ChartPath& base) const;

private:
  void Trace(Shape& shape, size_t first, size_t end) const;

  std::vector<Point> m_points;
  std::vector<size_t> m_ends;  // of the pieces
  bool m_is_smooth;
};

}  // namespace qox::Layout
