/*
 * Keeps points and the lengths between them in step, so that line i begins at point i. Both lists
 * grow and shrink together. The closing length comes last, after shortening, which needs the last
 * length to end at the last point.
 */
#include "graphics/vector/MeasuredPath.h"

#include <numeric>

namespace qox::inline Geometry {

constexpr double kSamePoint = 1e-8;

void MeasuredPath::Assign(std::span<const Point> points, bool is_closed, double shortening) {
  m_points.clear();
  m_lengths.clear();
  for (const Point p : points) {
    if (!m_points.empty()) {
      const double length = qox::Length(p - m_points.back());
      // Measured from the last point kept, so tiny steps add up: of 0, 6e-9 and 1.2e-8 only the
      // middle one goes.
      if (!(length > kSamePoint)) continue;
      m_lengths.push_back(length);
    }
    m_points.push_back(p);
  }
  if (shortening > 0) Shorten(shortening);
  m_is_closed = is_closed;
  if (!is_closed || m_points.empty()) return;
  double closing = qox::Length(m_points.front() - m_points.back());
  while (m_points.size() > 1 && closing <= kSamePoint) {
    m_points.pop_back();
    m_lengths.pop_back();
    closing = qox::Length(m_points.front() - m_points.back());
  }
  m_lengths.push_back(closing);
}

// Nothing is left of a path that is not longer.
void MeasuredPath::Shorten(double length) {
  while (!m_lengths.empty() && m_lengths.back() <= length) {
    length -= m_lengths.back();
    m_lengths.pop_back();
    m_points.pop_back();
  }
  // One point is left here; if it stayed, DashGenerator could make a dot of it.
  if (m_lengths.empty()) return m_points.clear();
  const Point from = m_points[m_points.size() - 2];
  const double rest = m_lengths.back() - length;
  // Lines of 4 and 3, cut by 5: the 3 goes, then 2 of the 4, and the end moves to the middle.
  m_points.back() = from + (m_points.back() - from) * (rest / m_lengths.back());
  m_lengths.back() = rest;
}

double MeasuredPath::Length() const noexcept { return std::accumulate(m_lengths.begin(), m_lengths.end(), 0.); }

}  // namespace qox::inline Geometry
