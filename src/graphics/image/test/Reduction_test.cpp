/*
 * Checks the reduction of grey pictures to one bit per pixel and of RGBA pictures to a palette.
 */
#include "graphics/image/Reduction.h"

#include <gtest/gtest.h>

namespace qox::Img {
namespace {

using Bytes = std::vector<uint8_t>;

TEST(Reduction, BlackAndWhite) {
  // From 127 on a pixel is white, so the first eight give 00110000, or 0x30. The ninth is white,
  // and the unused bits of its byte are ones.
  const Bytes gray = {0, 126, 127, 255, 9, 9, 9, 9, 200, 77, 77, 77};  // the last three are behind the row
  EXPECT_EQ(ToMonochrome({gray.data(), 9, 1, 12}, false), (Bytes{0x30, 0xFF}));

  // With a plain threshold, 128 would make all 4096 pixels white. Dithered, about half of them
  // are.
  const Bytes half(64 * 64, 128);
  int white = 0;
  for (const uint8_t byte : ToMonochrome({half.data(), 64, 64, 64}, true)) white += __builtin_popcount(byte);
  EXPECT_NEAR(white, 64 * 64 / 2, 100);
}

TEST(Reduction, FewColorsAreKept) {
  const Bytes rgba = {255, 0, 0, 255, 0, 128, 0, 255, 255, 0, 0, 255, 0, 0, 255, 255};
  for (const PaletteImage& image :
       {Quantize({rgba.data(), 2, 2, 8}), QuantizeByPopulation({rgba.data(), 2, 2, 8}, false)}) {
    ASSERT_EQ(image.indices.size(), 4u);
    for (size_t i = 0; i < 4; ++i)
      for (size_t k = 0; k < 3; ++k) EXPECT_NEAR(image.palette[size_t{3} * image.indices[i] + k], rgba[4 * i + k], 1);
  }
}

}  // namespace
}  // namespace qox::Img
