/*
 * Extends the curve point by point, with a straight piece to the newest.
 */
#include "graphics/vector/MidpointCubicSmoother.h"

namespace qox::inline Geometry {

void MidpointCubicSmoother::AddPoint(Point point) {
  if (m_points.empty()) {
    m_curve.push_back(point);
  } else {
    const Point middle = (m_points.back() + point) * 0.5;
    // From the third point on, the old end moves to the middle; its two copies stay as control
    // points.
    if (m_points.size() == 1)
      m_curve.insert(m_curve.end(), 3, middle);
    else
      m_curve.back() = middle;
    m_curve.insert(m_curve.end(), 3, point);
  }
  m_points.push_back(point);
}

}  // namespace qox::inline Geometry
