// Colours as one number, 0xRRGGBB, which is how callers and option texts give them.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "base/values/ColorPt.h"

namespace qox::PDF {

inline ColorPt UnpackColor(uint32_t rgb) noexcept {
  return ColorPt((rgb >> 16 & 0xFF) / 255.0, (rgb >> 8 & 0xFF) / 255.0, (rgb & 0xFF) / 255.0);
}

inline uint32_t PackColor(const ColorPt& rgb) noexcept {
  uint32_t packed = 0;
  for (int i = 0; i < 3; ++i)
    packed = packed << 8 | static_cast<uint32_t>(std::lround(std::clamp(rgb[i], 0., 1.) * 255));
  return packed;
}

}  // namespace qox::PDF
