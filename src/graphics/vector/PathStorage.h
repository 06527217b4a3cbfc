// A path as vertices, built up here and read by whatever flattens, strokes or fills it.
#pragma once

#include <span>
#include <vector>

#include "base/values/Point.h"
#include "graphics/vector/VertexSource.h"

namespace qox::inline Geometry {

class BezierArc;

class PathStorage final : public VertexSource {
public:
  struct Item {
    double x, y;
    VertexCommand command;
  };

  void Clear() noexcept { m_items.clear(); }
  bool IsEmpty() const noexcept { return m_items.empty(); }
  std::span<const Item> Items() const noexcept { return m_items; }

  void AddVertex(double x, double y, VertexCommand command) { m_items.push_back({x, y, command}); }
  void MoveTo(double x, double y) { AddVertex(x, y, VertexCommand::move_to); }
  void LineTo(double x, double y) { AddVertex(x, y, VertexCommand::line_to); }
  void ConicTo(double x1, double y1, double x2, double y2);
  void CubicTo(double x1, double y1, double x2, double y2, double x3, double y3);
  void Close() { AddVertex(0, 0, VertexCommand::close_poly); }

  void ConcatPath(VertexSource& source);  // from its first vertex
  void JoinPath(const BezierArc& arc);    // continues the last part of the path
  // The arc of SVG paths, from the last point; a line when the radii can't form one
  void ArcTo(double rx, double ry, double angle, bool is_large, bool is_sweep, double x, double y);

  void Rewind() override { m_next = 0; }
  VertexCommand Vertex(double& x, double& y) override;

private:
  bool IsPartOpen() const noexcept { return !m_items.empty() && IsVertex(m_items.back().command); }

  std::vector<Item> m_items;
  size_t m_next = 0;
};

}  // namespace qox::inline Geometry
