#include "layout/paginate/charts/axis/ChartPath.h"

#include "layout/paginate/charts/parts/ChartPaint.h"

namespace qox::Layout {

// Of very many points, most lie on the one before.
static void AddCorner(Shape& shape, Point point, bool is_last) {
  const Vec place = ToPlace(point);
  if (is_last || shape.points.back() != place) shape.LineTo(place);
}

// From the first point on, where the shape is already. A smooth line passes each point in the direction from its
// neighbour before to the one behind.
void ChartPath::Trace(Shape& shape, size_t first, size_t end) const {
  for (size_t i = first + 1; i < end; ++i) {
    const Point from = m_points[i - 1], to = m_points[i];
    if (!m_is_smooth) {
      AddCorner(shape, to, i + 1 == end);
      continue;
    }
    const Point before = m_points[i > first + 1 ? i - 2 : i - 1], behind = m_points[i + 1 < end ? i + 1 : i];
    shape.CurveTo(ToPlace(from + (to - before) * (1.0 / 6)), ToPlace(to - (behind - from) * (1.0 / 6)), ToPlace(to));
  }
}

Shape ChartPath::MakeLine() const {
  Shape shape;
  size_t first = 0;
  const auto trace = [&](size_t end) {
    if (end > first + 1) shape.MoveTo(ToPlace(m_points[first])), Trace(shape, first, end);
    first = end;
  };
  for (const size_t end : m_ends) trace(end);
  trace(m_points.size());
  return shape;
}

Shape ChartPath::MakeArea(const ChartPath& base) const {
  Shape shape;
  if (m_points.empty()) return shape;
  shape.MoveTo(ToPlace(m_points[0]));
  Trace(shape, 0, m_points.size());
  for (size_t i = base.m_points.size(); i-- > 0;) AddCorner(shape, base.m_points[i], i == 0);
  shape.Close();
  return shape;
}

}  // namespace qox::Layout
