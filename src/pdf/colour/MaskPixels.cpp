/*
 * Rewrites drawn pixels in place, either as black whose opacity comes from their luminosity or as
 * packed RGB rows. Both work front to back and rely on the output never getting ahead of the
 * input.
 */
#include "pdf/colour/MaskPixels.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>

#include "base/core/Exception.h"
#include "pdf/colour/ColorSpaceImpl.h"

namespace qox::PDF {
namespace {

using Curve = std::array<uint8_t, 256>;

// Tabulates the transfer function, so that it is evaluated 256 times and not once a pixel. Without
// a function each value maps to itself.
Curve ReadTransfer(const Function& transfer) {
  Curve curve;
  if (transfer)
    QOX_REQUIRE(transfer.GetInputCardinality() == 1 && transfer.GetOutputCardinality() == 1,
                "Transfer function must have cardinality of 1");
  for (int i = 0; i < 256; ++i) {
    double y = i / 255.0;
    if (transfer) transfer.Eval(&y, &y);
    curve[i] = static_cast<uint8_t>(std::floor(Color::Clamp(y) * 255 + 0.5));
  }
  return curve;
}

template <size_t size>
void ToOpacity(std::vector<uint8_t>& pixels, size_t width, size_t height, size_t stride, const Function& transfer) {
  const Curve curve = ReadTransfer(transfer);
  uint8_t* out = pixels.data();
  for (size_t y = 0; y < height; ++y) {
    const uint8_t* in = pixels.data() + y * stride;
    for (size_t x = 0; x < width; ++x, in += 4, out += size) {
      // The weights add up to 256, so white stays 255 after the shift, and pure red gives 255 * 77
      // >> 8 = 76. Pixels with alpha 0 become 0 whatever the curve says.
      const uint8_t opacity = in[3] ? curve[(29 * in[0] + 150 * in[1] + 77 * in[2]) >> 8] : 0;
      // Must follow the reading of the pixel, which this may overwrite.
      std::memset(out, 0, size - 1);
      out[size - 1] = opacity;
    }
  }
  // Only now, since the last rows were still being read beyond the new end.
  pixels.resize(width * height * size);
}

}  // namespace

void LuminanceMaskToGrayAlpha(std::vector<uint8_t>& pixels, size_t width, size_t height, size_t stride,
                              const Function& transfer) {
  ToOpacity<2>(pixels, width, height, stride, transfer);
}

void LuminanceMaskToBGRA(std::vector<uint8_t>& pixels, size_t width, size_t height, size_t stride,
                         const Function& transfer) {
  ToOpacity<4>(pixels, width, height, stride, transfer);
}

void PackBGRAToRGBRows(uint8_t* pixels, size_t width, size_t height) {
  for (size_t y = 0; y < height; ++y) {
    const uint8_t* in = pixels + y * width * 4;
    uint8_t* out = pixels + y * (((width + 1) * 3) & ~size_t{3});
    for (size_t x = 0; x < width; ++x, in += 4, out += 3) {
      // Copied out first, because the first pixel of a row can share its bytes with the output.
      const uint8_t rgb[] = {in[2], in[1], in[0]};
      std::memcpy(out, rgb, 3);
    }
  }
}

}  // namespace qox::PDF
