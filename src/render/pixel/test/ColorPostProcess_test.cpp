/*
 * Pins the exact pixels that several modes make of white, black and a half transparent red, and
 * the part of a bitmap that Apply touches. Alpha passes unchanged in these cases, and the colours
 * are not premultiplied.
 */
#include "render/pixel/ColorPostProcess.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"

namespace qox::PDF {
namespace {

constexpr uint32_t kWhite = 0xFFFFFFFF, kBlack = 0xFF000000, kRed = 0x80FF0000;

TEST(ColorPostProcess, ChangesColors) {
  ColorPostProcess invert{.mode = ColorPostProcess::e_invert}, gray{.mode = ColorPostProcess::e_gradient_map},
      night{.mode = ColorPostProcess::e_night_mode}, blue;
  blue.SetColors(0xFFEEDDCC, 0xFF000033);
  struct Case {
    const ColorPostProcess& process;
    uint32_t white, black, red;
  };
  for (const Case& c : {Case{invert, kBlack, kWhite, 0x8000FFFF},
                        {gray, 0xFFFDFDFD, kBlack, 0x804B4B4B},
                        {blue, 0xFFEDDCCB, 0xFF000033, 0x80474260},
                        {night, kBlack, 0xFFA6A6A6, 0x80CE2929}}) {
    uint32_t pixels[] = {kWhite, kBlack, kRed};
    c.process.Apply({reinterpret_cast<unsigned char*>(pixels), 3, 1, 12, 4, 8});
    EXPECT_EQ(pixels[0], c.white) << c.process.mode;
    EXPECT_EQ(pixels[1], c.black) << c.process.mode;
    EXPECT_EQ(pixels[2], c.red) << c.process.mode;
  }
}

TEST(ColorPostProcess, KeepsToItsRegion) {
  const ColorPostProcess invert{.mode = ColorPostProcess::e_invert};
  uint32_t pixels[8] = {};
  // A stride of 0 stands for rows without a gap, here 16 bytes.
  RenderedBitmap bitmap{reinterpret_cast<unsigned char*>(pixels), 4, 2, 0, 4, 8};
  const Rect left_half(0, 0, 1, 1);
  // The matrix maps the unit square to x from 0 to 2 and y from 2 to 0: two of four columns, in
  // both rows. Inverted zeros give 0x00FFFFFF, as alpha stays.
  invert.Apply(bitmap, Matrix2D(2, 0, 0, -2, 0, 2), &left_half);
  for (int i = 0; i < 8; ++i) EXPECT_EQ(pixels[i], i % 4 < 2 ? 0xFFFFFFu : 0) << i;
  const Rect elsewhere(9, 9, 10, 10);
  invert.Apply(bitmap, {}, &elsewhere);
  EXPECT_EQ(pixels[7], 0u);
  // Four pixels of four bytes need 16.
  bitmap.stride = 15;
  EXPECT_THROW(invert.Apply(bitmap), Common::Exception);
}

}  // namespace
}  // namespace qox::PDF
