/*
 * Walks along a line and back again, collecting the corners that StrokeGeometry computes, and then
 * hands them out as polygons through Vertex. An open part gives one polygon with a cap at both
 * ends, a closed one gives two that run in opposite directions. When the path's own ends have
 * other caps than the dashes, the parts must pass through Begin twice: first only to count caps,
 * then, after EndCounting, to be outlined.
 */
#include "graphics/vector/StrokeGenerator.h"

#include <utility>

namespace qox::inline Geometry {

void StrokeGenerator::SetCaps(LineCap start, Point path_start, LineCap end, Point path_end, LineCap dash) noexcept {
  m_start_cap = start;
  m_end_cap = end;
  m_dash_cap = dash;
  m_path_start = path_start;
  m_path_end = path_end;
}

bool StrokeGenerator::BeginPath() {
  m_cap = m_cap_count = 0;
  // Only different caps make it necessary to know which cap is the last one.
  m_is_counting = m_start_cap != m_dash_cap || m_end_cap != m_dash_cap;
  return m_is_counting;
}

void StrokeGenerator::EndCounting() { m_is_counting = false; }

void StrokeGenerator::Begin(std::span<const Point> points, bool is_closed) {
  m_outline.clear();
  m_next = 0;
  m_is_open = false;
  m_path.Assign(points, is_closed, m_shortening);
  if (m_path.Size() == 1 && m_shortening <= 0) {
    // A lone point that was closed, or lines without a length, become a line too short to be seen: its caps are a dot.
    const bool has_dot = points.size() == 1 ? is_closed : m_dash_cap == LineCap::round;
    if (!has_dot) return;
    const Point p = m_path.At(0);
    // The step to the next double makes sure that y changes: near 1e9 doubles lie about 1.2e-7
    // apart, and adding 2e-8 alone would be lost.
    const Point line[] = {p, {p.x, std::nextafter(p.y, HUGE_VAL) + 2e-8}};
    m_path.Assign(line, false);
  }
  const size_t count = m_path.Size();
  if (count < 2) return;
  // A closed part of two points has no inside, so it is drawn as a line with caps.
  const bool is_ring = m_path.IsClosed() && count > 2;
  if (m_is_counting) {
    if (!is_ring) m_cap_count += 2;
    return;
  }
  if (is_ring) {
    for (size_t i = 0; i < count; ++i) AddJoinForth(i);
    m_second = m_outline.size();
    for (size_t i = count; i-- > 0;) AddJoinBack(i);
    return;
  }
  AddCap(m_path.At(0), m_path.At(1), m_path.LengthAfter(0));
  for (size_t i = 1; i < count - 1; ++i) AddJoinForth(i);
  AddCap(m_path.At(count - 1), m_path.At(count - 2), m_path.LengthAfter(count - 2));
  for (size_t i = count - 1; i-- > 1;) AddJoinBack(i);
  m_second = m_outline.size();
}

// Three dashes make a count of 6: cap 1 may be the path's start and cap 6 its end, the others
// belong to dashes. The place is compared too, because a path may begin or end in a gap.
void StrokeGenerator::AddCap(Point end, Point next, double length) {
  const auto is_at = [end](Point p) { return std::abs(end.x - p.x) <= 1e-5 && std::abs(end.y - p.y) <= 1e-5; };
  ++m_cap;
  const LineCap cap = m_cap == 1 && is_at(m_path_start)           ? m_start_cap
                      : m_cap == m_cap_count && is_at(m_path_end) ? m_end_cap
                                                                  : m_dash_cap;
  m_geometry.AddCap(cap, end, next, length, m_outline);
}

void StrokeGenerator::AddJoinForth(size_t i) {
  const size_t before = i == 0 ? m_path.Size() - 1 : i - 1;
  m_geometry.AddJoin(m_path.At(before), m_path.At(i), m_path.At(i + 1), m_path.LengthAfter(before),
                     m_path.LengthAfter(i), m_outline);
}

// The same joint seen from the other direction: neighbours and lengths change places, which puts
// the offsets on the other side of the line.
void StrokeGenerator::AddJoinBack(size_t i) {
  const size_t before = i == 0 ? m_path.Size() - 1 : i - 1;
  m_geometry.AddJoin(m_path.At(i + 1), m_path.At(i), m_path.At(before), m_path.LengthAfter(i),
                     m_path.LengthAfter(before), m_outline);
}

VertexCommand StrokeGenerator::Vertex(double& x, double& y) {
  // Each polygon's end is reported once, before m_next moves on. For a ring with three corners a
  // side, the calls give a move, two lines and a close, the same again, then stop.
  if (m_is_open && (m_next == m_second || m_next == m_outline.size())) {
    m_is_open = false;
    return VertexCommand::close_poly;
  }
  if (m_next == m_outline.size()) return VertexCommand::stop;
  const Point p = m_outline[m_next++];
  x = p.x;
  y = p.y;
  return std::exchange(m_is_open, true) ? VertexCommand::line_to : VertexCommand::move_to;
}

}  // namespace qox::inline Geometry
