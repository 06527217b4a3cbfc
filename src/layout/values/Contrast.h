// Whether black can be read on a colour.
#pragma once

#include <cstdint>

namespace qox::Layout {

// It can't on a dark one. White paper shows through colours that are not opaque.
constexpr bool IsDark(uint32_t argb) {
  const uint32_t light = (argb >> 16 & 0xFF) * 299 + (argb >> 8 & 0xFF) * 587 + (argb & 0xFF) * 114, cover = argb >> 24;
  return (light * cover + 255000 * (255 - cover)) / 255 < 60 * 1000;
}

}  // namespace qox::Layout
