/*
 * Walks along the measured path and the pattern at once, with one vertex wherever a dash, a gap or
 * a line ends. Begin measures a part and finds the pattern's place; each call of Vertex goes on
 * from the state that the last one left. Dots and solid paths bypass the pattern.
 */
#include "graphics/vector/DashGenerator.h"

#include <numeric>

namespace qox::inline Geometry {

constexpr size_t kMostLengths = 32;
constexpr double kMostPeriods = 1e6;  // in a part of a path: nobody sees such dashes, but they would take for ever

void DashGenerator::AddDash(double dash, double gap) {
  if (m_lengths.size() < kMostLengths) m_lengths.insert(m_lengths.end(), {dash, gap});
}

void DashGenerator::StartPattern() noexcept {
  m_dash = 0;
  m_used = 0;
  const double period = std::accumulate(m_lengths.begin(), m_lengths.end(), 0.);
  // Zeros alone give no period to divide by. Begin then takes a path with lines as solid, since
  // its length exceeds 0.
  if (!(period > 0)) return;
  // With lengths 3, 2 and a phase of -1, rest becomes -1 + 5 = 4: 1 into the gap.
  double rest = std::fmod(m_phase, period);
  if (rest < 0) rest += period;
  while (rest > m_lengths[m_dash]) {
    rest -= m_lengths[m_dash];
    NextDash();
  }
  m_used = rest;
}

void DashGenerator::NextDash() noexcept {
  m_dash = m_dash + 1 == m_lengths.size() ? 0 : m_dash + 1;
  m_used = 0;
}

void DashGenerator::Begin(std::span<const Point> points, bool is_closed) {
  m_path.Assign(points, is_closed, m_shortening);
  m_next = 0;
  const double period = std::accumulate(m_lengths.begin(), m_lengths.end(), 0.);
  m_is_solid = m_path.Length() > period * kMostPeriods;
  // A lone open point, such as a bare move, makes no dot.
  m_is_dot = m_path.Size() == 1 && (points.size() > 1 || is_closed);
  StartPattern();
}

VertexCommand DashGenerator::Vertex(double& x, double& y) {
  if (m_lengths.empty()) return VertexCommand::stop;
  if (m_path.Size() < 2) return DotVertex(x, y);
  if (m_is_solid) return SolidVertex(x, y);
  VertexCommand command = VertexCommand::move_to;
  Point p = m_path.At(0);
  if (m_next == 0) {
    m_rest = m_path.LengthAfter(m_next++);
  } else {
    if (m_next > m_path.LineCount()) return VertexCommand::stop;
    // Even places are dashes; in a gap each step is only a move.
    if (m_dash % 2 == 0) command = VertexCommand::line_to;
    p = m_path.At(m_next);
    const double dash_rest = m_lengths[m_dash] - m_used;
    if (m_rest > dash_rest) {
      m_rest -= dash_rest;
      // m_rest now lies beyond the cut, so p is found backwards from the line's end. A dash of 3
      // on a line from 0 to 10 leaves 7: p = 10 - 10 * 0.7 = 3.
      p = p - (p - m_path.At(m_next - 1)) * (m_rest / m_path.LengthAfter(m_next - 1));
      NextDash();
    } else {
      // The line ends first, so the dash goes on around the corner.
      m_used += m_rest;
      if (m_next < m_path.LineCount()) m_rest = m_path.LengthAfter(m_next);
      ++m_next;
    }
  }
  x = p.x;
  y = p.y;
  return command;
}

// A line without length, of which round caps make a dot
VertexCommand DashGenerator::DotVertex(double& x, double& y) {
  if (!m_is_dot || m_next == 2) return VertexCommand::stop;
  x = m_path.At(0).x;
  y = m_path.At(0).y;
  return m_next++ == 0 ? VertexCommand::move_to : VertexCommand::line_to;
}

VertexCommand DashGenerator::SolidVertex(double& x, double& y) {
  if (m_next > m_path.Size()) return VertexCommand::stop;
  const size_t i = m_next++;
  if (i == m_path.Size()) return m_path.IsClosed() ? VertexCommand::close_poly : VertexCommand::stop;
  const Point p = m_path.At(i);
  x = p.x;
  y = p.y;
  return i == 0 ? VertexCommand::move_to : VertexCommand::line_to;
}

}  // namespace qox::inline Geometry
