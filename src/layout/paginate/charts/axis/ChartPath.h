// Lines and areas through points of a chart.
#pragma once

#include "layout/paginate/charts/parts/ChartPaint.h"

namespace qox::Layout {

class ChartPath {
public:
  explicit ChartPath(bool is_smooth) : m_is_smooth(is_smooth) {}

  void Add(Point point) { m_points.push_back(point); }  // in units, from the pen
  void EndPiece();                                      // where a value is missing

  Shape MakeLine() const;
  // Between this path and another one, such as the top of the series below.
  Shape MakeArea(const ChartPath& base) const;

private:
  std::vector<Point> m_points;
  std::vector<size_t> m_ends;  // of the pieces
  bool m_is_smooth;
};

}  // namespace qox::Layout
