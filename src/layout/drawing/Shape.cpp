/*
 * Adds closed outlines to a path, after whatever steps it has already; rectangles and circles both
 * run clockwise where y grows downwards.
 */
#include "layout/drawing/Shape.h"

namespace qox::Layout {

void Shape::AddRect(Area area) {
  const Unit right = area.x + area.width, bottom = area.y + area.height;
  MoveTo({area.x, area.y});
  LineTo({right, area.y});
  LineTo({right, bottom});
  LineTo({area.x, bottom});
  Close();
}

void Shape::AddCircle(Vec middle, Unit radius) {
  // The cast cuts off, so adding 0.5 rounds a radius that isn't negative: 100 gives 55.7 and thus
  // 55.
  const auto bend = static_cast<Unit>(radius * 0.5522848 + 0.5);  // of four curves that are nearly round
  const auto at = [&](Unit x, Unit y) { return middle + Vec{x, y}; };
  MoveTo(at(radius, 0));
  CurveTo(at(radius, bend), at(bend, radius), at(0, radius));
  CurveTo(at(-bend, radius), at(-radius, bend), at(-radius, 0));
  CurveTo(at(-radius, -bend), at(-bend, -radius), at(0, -radius));
  CurveTo(at(bend, -radius), at(radius, -bend), at(radius, 0));
  Close();
}

}  // namespace qox::Layout
