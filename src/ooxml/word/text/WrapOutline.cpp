/*
 * Scales the corners of a wrap outline to the size of the drawing, turns them and moves them to
 * their place in layout units.
 */
#include "ooxml/word/text/WrapOutline.h"

#include "base/values/Matrix2D.h"

namespace qox::OOXML {

std::vector<Layout::Vec> TurnWrapOutline(const std::vector<Point>& corners, Point size, double degrees, Point middle) {
  constexpr double kWhole = 21600;
  const auto turn = Matrix2D::RotationMatrixFromDegrees(-degrees);  // y grows downwards
  std::vector<Layout::Vec> outline;
  for (const Point corner : corners) {
    // Counted from the middle: 0 across a width of 200 gives -100, 21600 gives 100.
    double x = (corner.x / kWhole - 0.5) * size.x, y = (corner.y / kWhole - 0.5) * size.y;
    turn.Mult(&x, &y);
    outline.push_back({Layout::ToUnits({middle.x + x}), Layout::ToUnits({middle.y + y})});
  }
  return outline;
}

}  // namespace qox::OOXML
