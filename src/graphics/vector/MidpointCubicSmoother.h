// Makes a smooth curve of the points of a pen: cubic curves from the middle between two points to the next one.
//
//   points   P0        P1        P2
//   curve    P0 -- M01 ~~~~~~ M12 -- P2      M01 is the middle of P0 and P1
#pragma once

#include <vector>

#include "base/core/RefCounted.h"
#include "base/values/Point.h"

namespace qox::inline Geometry {

class MidpointCubicSmoother final : public RefCountedObject {
public:
  const char* GetTypeName() const noexcept override { return "InkAnnotCubicSmoother"; }

  void AddPoint(Point point);
  const std::vector<Point>& GetPoints() const noexcept { return m_points; }
  // The start, and for each part its two control points and its end.
  const std::vector<Point>& GetCurve() const noexcept { return m_curve; }

private:
  std::vector<Point> m_points, m_curve;
};

}  // namespace qox::inline Geometry
