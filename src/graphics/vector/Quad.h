// A box as it lies on the page, perhaps turned
#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

#include "base/core/Rounding.h"
#include "base/values/Matrix2D.h"
#include "base/values/Point.h"
#include "base/values/Rect.h"
#include "graphics/vector/PixelBox.h"

namespace qox::inline Geometry {

using Quad = std::array<Point, 4>;

// The corners go round the box from (x1, y1), so before the matrix the first edge runs along x and
// the second along y. Code that picks edges by index relies on this order.
inline Quad ToQuad(const Rect& box, const Matrix2D& matrix) {
  Quad quad{{{box.x1, box.y1}, {box.x2, box.y1}, {box.x2, box.y2}, {box.x1, box.y2}}};
  for (Point& p : quad) matrix.Mult(&p.x, &p.y);
  return quad;
}

inline Rect BoxOf(const Quad& q) {
  return {std::min(std::min(q[0].x, q[1].x), std::min(q[2].x, q[3].x)),
          std::min(std::min(q[0].y, q[1].y), std::min(q[2].y, q[3].y)),
          std::max(std::max(q[3].x, q[2].x), std::max(q[1].x, q[0].x)),
          std::max(std::max(q[3].y, q[2].y), std::max(q[1].y, q[0].y))};
}

// The smallest box that holds both, whose corners are in order
inline Rect Unite(const Rect& a, const Rect& b) {
  return {std::min(a.x1, b.x1), std::min(a.y1, b.y1), std::max(a.x2, b.x2), std::max(a.y2, b.y2)};
}

// An unset box takes `more` as it is. Starting from a zero box instead would pull the origin into
// the result.
inline void Extend(std::optional<Rect>& box, const Rect& more) { box = box ? Unite(*box, more) : more; }

// Quarter turns pass too, with the first edge along y. The comparison is exact, so even a tiny
// tilt fails.
inline bool IsUpright(const Quad& q) {
  return (q[0].x == q[3].x && q[1].x == q[2].x && q[0].y == q[1].y && q[2].y == q[3].y) ||
         (q[0].x == q[1].x && q[2].x == q[3].x && q[1].y == q[2].y && q[3].y == q[0].y);
}

inline bool IsWhole(const Rect& r) {
  return r.x1 == std::floor(r.x1) && r.y1 == std::floor(r.y1) && r.x2 == std::floor(r.x2) && r.y2 == std::floor(r.y2);
}

// All pixels that it touches
inline PixelBox PixelsOf(const Rect& r) {
  // The far ends are inclusive, hence the ceiling less one: x from 1.2 to 3.0 gives pixels 1 to 2.
  return {ToInt32Saturated(std::floor(r.x1)), ToInt32Saturated(std::floor(r.y1)), ToInt32Saturated(std::ceil(r.x2) - 1),
          ToInt32Saturated(std::ceil(r.y2) - 1)};
}

}  // namespace qox::inline Geometry
