// Cuts paths into dashes.
#pragma once

#include "graphics/vector/MeasuredPath.h"
#include "graphics/vector/PathAdaptors.h"

namespace qox::inline Geometry {

class DashGenerator final : public PartGenerator {
public:
  void RemoveAllDashes() noexcept { m_lengths.clear(); }
  void AddDash(double dash, double gap);  // pairs beyond the sixteenth are left out
  // How far into the pattern each part of a path begins; a negative one counts from the pattern's end.
  void SetPhase(double phase) noexcept { m_phase = phase; }
  void SetShortening(double length) noexcept { m_shortening = length; }

  void Begin(std::span<const Point> points, bool is_closed) override;
  VertexCommand Vertex(double& x, double& y) override;

private:
  void StartPattern() noexcept;
  void NextDash() noexcept;
  VertexCommand DotVertex(double& x, double& y);
  VertexCommand SolidVertex(double& x, double& y);

  std::vector<double> m_lengths;  // dash, gap, dash, gap, ...
  double m_phase = 0, m_shortening = 0;

  size_t m_dash = 0;  // where the pattern stands
  double m_used = 0;  // of this dash or gap

  MeasuredPath m_path;
  bool m_is_solid = false, m_is_dot = false;
  size_t m_next = 0;  // point
  double m_rest = 0;  // of the line to it
};

}  // namespace qox::inline Geometry
