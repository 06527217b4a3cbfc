/*
 * Collects vertices in one list and plays them back from a position that Rewind resets. A curve
 * takes two or three entries in a row, its end last, so the last entry of an open part is the
 * current point. ArcTo and JoinPath continue from there.
 */
#include "graphics/vector/PathStorage.h"

#include "graphics/vector/BezierArc.h"

namespace qox::inline Geometry {

void PathStorage::ConicTo(double x1, double y1, double x2, double y2) {
  AddVertex(x1, y1, VertexCommand::conic_to);
  AddVertex(x2, y2, VertexCommand::conic_to);
}

void PathStorage::CubicTo(double x1, double y1, double x2, double y2, double x3, double y3) {
  AddVertex(x1, y1, VertexCommand::cubic_to);
  AddVertex(x2, y2, VertexCommand::cubic_to);
  AddVertex(x3, y3, VertexCommand::cubic_to);
}

void PathStorage::ConcatPath(VertexSource& source) {
  source.Rewind();
  double x = 0, y = 0;
  // The source must be another one: a path that reads itself would grow for ever.
  for (VertexCommand c; (c = source.Vertex(x, y)) != VertexCommand::stop;) AddVertex(x, y, c);
}

void PathStorage::JoinPath(const BezierArc& arc) {
  const std::span<const Point> points = arc.Points();
  if (m_items.empty()) {
    MoveTo(points[0].x, points[0].y);
  } else if (!IsPartOpen() || Length(points[0] - Point{m_items.back().x, m_items.back().y}) > 1e-8) {
    LineTo(points[0].x, points[0].y);
  }
  for (const Point p : points.subspan(1)) AddVertex(p.x, p.y, arc.Command());
}

void PathStorage::ArcTo(double rx, double ry, double angle, bool is_large, bool is_sweep, double x, double y) {
  constexpr double kNothing = 1e-30;
  // Without a current point there is no arc, only a move to where it would end.
  if (!IsPartOpen()) return MoveTo(x, y);
  if (std::abs(rx) < kNothing || std::abs(ry) < kNothing) return LineTo(x, y);
  const Point from{m_items.back().x, m_items.back().y};
  if (Length(from - Point{x, y}) < kNothing) return;
  const BezierArc arc(from, rx, ry, angle, is_large, is_sweep, {x, y});
  arc.HasGoodRadii() ? JoinPath(arc) : LineTo(x, y);
}

VertexCommand PathStorage::Vertex(double& x, double& y) {
  if (m_next == m_items.size()) return VertexCommand::stop;
  const Item& item = m_items[m_next++];
  // Ends leave the caller's x and y alone.
  if (IsVertex(item.command)) {
    x = item.x;
    y = item.y;
  }
  return item.command;
}

}  // namespace qox::inline Geometry
