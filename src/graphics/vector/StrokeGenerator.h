// Turns lines into the outline of their stroke, to be filled by the non-zero rule.
#pragma once

#include "graphics/vector/MeasuredPath.h"
#include "graphics/vector/PathAdaptors.h"
#include "graphics/vector/StrokeGeometry.h"

namespace qox::inline Geometry {

class StrokeGenerator final : public PartGenerator {
public:
  StrokeGeometry& Geometry() noexcept { return m_geometry; }
  void SetCap(LineCap cap) noexcept { m_start_cap = m_end_cap = m_dash_cap = cap; }
  // For a path that was cut into dashes: its own ends, before that, have caps of their own.
  void SetCaps(LineCap start, Point path_start, LineCap end, Point path_end, LineCap dash) noexcept;
  void SetShortening(double length) noexcept { m_shortening = length; }

  bool BeginPath() override;
  void EndCounting() override;
  void Begin(std::span<const Point> points, bool is_closed) override;
  VertexCommand Vertex(double& x, double& y) override;

private:
  void AddCap(Point end, Point next, double length);
  void AddJoinForth(size_t i);
  void AddJoinBack(size_t i);

  StrokeGeometry m_geometry;
  LineCap m_start_cap = LineCap::butt, m_end_cap = LineCap::butt, m_dash_cap = LineCap::butt;
  Point m_path_start, m_path_end;
  double m_shortening = 0;
  bool m_is_counting = false;
  size_t m_cap = 0, m_cap_count = 0;

  MeasuredPath m_path;
  std::vector<Point> m_outline;  // of a closed part two, one on each side
  size_t m_second = 0;           // where the second one begins; without one, the end
  size_t m_next = 0;
  bool m_is_open = false;  // some vertices of the outline were read, its end was not
};

}  // namespace qox::inline Geometry
