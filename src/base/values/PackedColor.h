// Colours as one number, 0xRRGGBB, which is how callers and option texts give them.
#pragma once

#include <cstdint>

#include "base/values/ColorPt.h"

namespace qox::PDF {

inline ColorPt UnpackColor(uint32_t rgb) noexcept {
  return ColorPt((rgb >> 16 & 0xFF) / 255.0, (rgb >> 8 & 0xFF) / 255.0, (rgb & 0xFF) / 255.0);
}

}  // namespace qox::PDF
