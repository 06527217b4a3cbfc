/*
 * Rewrites a run of pixels in the byte order and number of components of an output format. Each
 * format picks a small conversion that ForEachPixel applies along the run, without gaps between
 * the results. Colours are taken as they stand: none is divided by its alpha, even where the alpha
 * is dropped.
 */
#include "render/pixel/PixelFormat.h"

#include "render/pixel/PixelMath.h"

namespace qox::PDF {
namespace {

// The steps are template constants, so each conversion gets a loop of its own, and __restrict
// promises that input and output don't overlap.
template <size_t kFrom, size_t kTo, class Convert>
[[gnu::always_inline]] inline void ForEachPixel(const uint8_t* __restrict pixels, size_t count, uint8_t* __restrict out,
                                                Convert convert) {
  for (size_t i = 0; i < count; ++i) convert(pixels + kFrom * i, out + kTo * i);
}

// Blue comes first. The weights add up to 255, so white stays 255 and the sum fits a byte.
constexpr uint8_t GetLuminance(const uint8_t* pixel) {
  return static_cast<uint8_t>(Div255(29 * pixel[0]) + Div255(150 * pixel[1]) + Div255(76 * pixel[2]));
}

}  // namespace

QOX_VECTORIZED void PackPixels(PixelFormat format, const uint8_t* pixels, size_t count, uint8_t* out) noexcept {
  switch (format) {
    case e_rgba:
      return ForEachPixel<4, 4>(pixels, count, out, [](const uint8_t* from, uint8_t* to) {
        to[0] = from[2], to[1] = from[1], to[2] = from[0], to[3] = from[3];
      });
    case e_bgra:
      std::memcpy(out, pixels, count * 4);
      return;
    case e_rgb:
      return ForEachPixel<4, 3>(pixels, count, out, [](const uint8_t* from, uint8_t* to) {
        to[0] = from[2], to[1] = from[1], to[2] = from[0];
      });
    case e_bgr:
      return ForEachPixel<4, 3>(pixels, count, out, [](const uint8_t* from, uint8_t* to) {
        to[0] = from[0], to[1] = from[1], to[2] = from[2];
      });
    case e_gray:
      return ForEachPixel<4, 1>(pixels, count, out, [](const uint8_t* from, uint8_t* to) { *to = GetLuminance(from); });
    case e_gray_alpha:
      return ForEachPixel<4, 2>(pixels, count, out,
                                [](const uint8_t* from, uint8_t* to) { to[0] = GetLuminance(from), to[1] = from[3]; });
    // Reads five bytes for each pixel where the other formats read four, so the source must have
    // four inks and an alpha.
    case e_cmyk:
      return ForEachPixel<5, 4>(pixels, count, out, [](const uint8_t* from, uint8_t* to) { std::memcpy(to, from, 4); });
  }
}

}  // namespace qox::PDF
