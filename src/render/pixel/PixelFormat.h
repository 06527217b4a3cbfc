// Pixels as callers want them, made from blue, green, red and alpha, or from four inks and alpha.
#pragma once

#include <cstddef>
#include <cstdint>

namespace qox::PDF {

enum PixelFormat : uint32_t { e_rgba, e_bgra, e_rgb, e_bgr, e_gray, e_gray_alpha, e_cmyk };

constexpr size_t GetPixelSize(PixelFormat format) noexcept {
  constexpr uint8_t kSizes[] = {4, 4, 3, 3, 1, 2, 4};
  return kSizes[format];
}
constexpr size_t GetSourceSize(PixelFormat format) noexcept { return format == e_cmyk ? 5 : 4; }
// `out` lies elsewhere.
void PackPixels(PixelFormat format, const uint8_t* pixels, size_t count, uint8_t* out) noexcept;

}  // namespace qox::PDF
