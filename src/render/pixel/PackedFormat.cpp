/*
 * Packs rows of pixels into the formats that callers ask for. Each format is a constant that pairs
 * its sizes with one instance of Pack, which loads a pixel as a 32 bit value, converts it and
 * writes its low bytes.
 */
#include "render/pixel/PackedFormat.h"

#include "render/pixel/PixelMath.h"

namespace qox::PDF {
namespace {

constexpr uint32_t Keep(uint32_t pixel) { return pixel; }
constexpr uint32_t SwapRedAndBlue(uint32_t pixel) { return __builtin_bswap32(pixel) >> 8 | (pixel & 0xFF000000); }
// The weights add up to 255, so white stays 255.
constexpr uint32_t GetLuminance(uint32_t pixel) {
  return (Div255(29 * (pixel & 0xFF)) + Div255(150 * (pixel >> 8 & 0xFF)) + Div255(76 * (pixel >> 16 & 0xFF))) & 0xFF;
}
constexpr uint32_t GetLuminanceAndAlpha(uint32_t pixel) { return GetLuminance(pixel) | pixel >> 24 << 8; }

template <int kFrom, int kTo, auto kConvert>
void Pack(const uint8_t* pixels, int32_t count, uint8_t* out) {
  for (; count > 0; --count, pixels += kFrom, out += kTo) {
    uint32_t pixel;
    // With 5 bytes per pixel the four inks are loaded and alpha is left out. A pixel is read
    // before it is written, and no format is larger than its source, so packing in place works.
    std::memcpy(&pixel, pixels, 4);
    pixel = kConvert(pixel);
    std::memcpy(out, &pixel, kTo);
  }
}

template <int kFrom, int kTo, auto kConvert>
constexpr PackedFormat kFormat{kTo, kFrom, Pack<kFrom, kTo, kConvert>};

}  // namespace

constinit const PackedFormat PackedFormat::kRGBA = kFormat<4, 4, SwapRedAndBlue>;
constinit const PackedFormat PackedFormat::kBGRA = kFormat<4, 4, Keep>;
constinit const PackedFormat PackedFormat::kRGB = kFormat<4, 3, SwapRedAndBlue>;
constinit const PackedFormat PackedFormat::kBGR = kFormat<4, 3, Keep>;
constinit const PackedFormat PackedFormat::kGray = kFormat<4, 1, GetLuminance>;
constinit const PackedFormat PackedFormat::kGrayAlpha = kFormat<4, 2, GetLuminanceAndAlpha>;
constinit const PackedFormat PackedFormat::kCMYK = kFormat<5, 4, Keep>;

}  // namespace qox::PDF
