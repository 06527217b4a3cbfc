// Pixels as callers want them, made from blue, green, red and alpha, or from four inks and alpha.
#pragma once

#include <cstdint>

namespace qox::PDF {

struct PackedFormat {
  int size, source_size;  // bytes of a pixel
  // `out` may be where the pixels lie.
  void (*pack)(const uint8_t* pixels, int32_t count, uint8_t* out);

  uint32_t Stride(int32_t width) const noexcept { return (static_cast<uint32_t>(width * size) + 3) & ~3u; }

  static const PackedFormat kRGBA, kBGRA, kRGB, kBGR, kGray, kGrayAlpha, kCMYK;
};

}  // namespace qox::PDF
