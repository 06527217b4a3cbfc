// A box of whole pixels; its far corner lies inside.
#pragma once

#include <algorithm>
#include <cstdint>

#include "base/values/Rect.h"

namespace qox::inline Geometry {

struct PixelBox {
  int32_t x1 = INT32_MAX, y1 = INT32_MAX, x2 = INT32_MIN, y2 = INT32_MIN;  // empty, and grows from there

  friend bool operator==(const PixelBox&, const PixelBox&) = default;
  constexpr bool IsEmpty() const noexcept { return x1 > x2 || y1 > y2; }
  constexpr PixelBox Intersected(const PixelBox& b) const noexcept {
    return {std::max(x1, b.x1), std::max(y1, b.y1), std::min(x2, b.x2), std::min(y2, b.y2)};
  }
  constexpr bool Contains(const PixelBox& b) const noexcept {
    return b.IsEmpty() || (x1 <= b.x1 && y1 <= b.y1 && x2 >= b.x2 && y2 >= b.y2);
  }
  constexpr PixelBox United(const PixelBox& b) const noexcept {
    return {std::min(x1, b.x1), std::min(y1, b.y1), std::max(x2, b.x2), std::max(y2, b.y2)};
  }
  // The area that its pixels cover: all zero when there is none.
  Rect ToRect() const noexcept { return IsEmpty() ? Rect() : Rect(x1, y1, x2 + 1., y2 + 1.); }
};

}  // namespace qox::inline Geometry
