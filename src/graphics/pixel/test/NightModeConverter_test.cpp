/*
 * Checks the colour arithmetic on worked values, then the converter on a tiny bitmap with padded
 * rows, and last the messages with which its constructor refuses other layouts.
 */
#include "graphics/pixel/NightModeConverter.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "graphics/pixel/Color32.h"

namespace qox::PDF {

TEST(Color32, ColoursMeetHalfWay) {
  EXPECT_EQ(Common::LerpRGBA(0xFF000000, 0xFFFFFFFF, 0.5), 0xFF808080);
  // Alpha goes from 0 to 63.75, so 0x40; red from 255 to 191.25, so 0xBF; blue from 16 to 20, so
  // 0x14.
  EXPECT_EQ(Common::LerpRGBA(0x00FF0010, 0xFF000020, 0.25), 0x40BF0014u);
  EXPECT_EQ(Common::LerpByte(0, 1, 0.5), 0);  // a tie
  EXPECT_EQ(Common::WithAlpha(0xFF123456, 7), 0x07123456u);
  EXPECT_EQ(Common::Compose({2, 1, 0, 3}, {3, 0, 1, 2}), (Common::ChannelOrder{1, 0, 3, 2}));
}

TEST(NightModeConverter, TurnsLightIntoDark) {
  // Pure red has luminance 76: without saturation it becomes 255 - 76 = 179 (0xB3) inverted and 76
  // (0x4C) otherwise. Factors above 1 count as 1, so the last blue stays.
  const struct {
    double contrast, saturation, inversion;
    uint32_t from, to;
  } cases[] = {
      {-1, 0, 0, 0xFFFFFFFF, 0xFF000000}, {0, -1, 0, 0x80000000, 0x80A6A6A6}, {0, 0, 0, 0x12345678, 0x12FFFFFF},
      {1, 0, 1, 0xFFFF0000, 0xFFB3B3B3},  {1, 0, 0, 0xFFFF0000, 0xFF4C4C4C},  {5, 9, 9, 0xFF0000FF, 0xFF0000FF},
  };
  for (const auto& c : cases) {
    uint32_t pixels[6] = {c.from, c.from, c.from, c.from, c.from, c.from};
    // Two pixels and one word of padding make a row of 12 bytes. The region, clipped, holds only
    // pixels[4], the second pixel of the second row.
    const RenderedBitmap bitmap{reinterpret_cast<unsigned char*>(pixels), 2, 2, 12, 4, 8};
    NightModeConverter(bitmap, {1, 1, 50, 50}, c.contrast, c.saturation, c.inversion).Convert();
    EXPECT_EQ(pixels[4], c.to) << std::hex << pixels[4];
    EXPECT_TRUE(pixels[1] == c.from && pixels[3] == c.from && pixels[5] == c.from);
  }
}

TEST(NightModeConverter, RefusesOtherPixels) {
  unsigned char pixels[12];
  const auto error = [&](uint32_t stride, uint32_t components, uint32_t bits) -> std::string {
    try {
      NightModeConverter({pixels, 1, 1, stride, components, bits}, {0, 0, 1, 1}, 1, 1, 1);
      return "";
    } catch (const Common::Exception& e) {
      return e.GetMessage();
    }
  };
  // This breaks both rules; the stride is checked first.
  EXPECT_EQ(error(6, 3, 8), "This only works on stride alignments divisible by 4");
  EXPECT_EQ(error(12, 3, 8), "This only works on 8 bit BGRA images");
  EXPECT_EQ(error(8, 4, 16), "This only works on 8 bit BGRA images");
}

}  // namespace qox::PDF
