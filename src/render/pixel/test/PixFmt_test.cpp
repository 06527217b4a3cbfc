/*
 * Checks painting on small pictures. Two tests paint the same random input along two ways and
 * demand equal bytes: with and without the alpha plane of a group, and as a stamp and a moved
 * shape. The others compare single pixels with known values for clip masks, soft masks, knockout
 * groups and the restoring of state. What is set through Paint() steers the blend calls after it,
 * so it is filled in before drawing.
 */
#include "render/pixel/PixFmt.h"

#include <gtest/gtest.h>

#include <random>

#include "render/pixel/ShapeFill.h"

namespace qox::PDF {
namespace {

using Bytes = std::vector<uint8_t>;

// The target points into bytes, which therefore must not be resized while the picture is in use.
struct Picture {
  Bytes bytes;
  PixelTarget target;

  Picture(int32_t width, int32_t height, int components, uint8_t fill = 0)
      : bytes(static_cast<size_t>(width * height * (components + 1)), fill),
        target{bytes.data(), width, height, ptrdiff_t{width} * (components + 1), components} {}
  Bytes At(int32_t x, int32_t y) const { return Bytes(target.Pixel(x, y), target.Pixel(x, y) + target.PixelSize()); }
};

// Rows are filled in several ways: by blocks, pixel by pixel, and through the masks and planes of groups. All agree.
TEST(PixFmt, PaintsAlikeOnEveryRoad) {
  std::mt19937 random(2);
  // A third of the draws are exactly 0 or 255, so that empty and full covers and alphas turn up
  // often.
  const auto any = [&] { return static_cast<uint8_t>(random() % 3 ? random() : random() % 2 * 255); };
  const auto make_color = [&](uint8_t* color, int components) {
    for (int i = 0; i <= components; ++i) color[i] = any();
    PremultiplyColor(color, components, true);
  };
  constexpr int32_t kWidth = 150;
  for (const int n : {1, 3, 4}) {
    for (int round = 0; round < 300; ++round) {
      Picture quick(kWidth, 1, n), slow(kWidth, 1, n);
      for (int32_t x = 0; x < kWidth; ++x) make_color(quick.target.Pixel(x, 0), n);
      slow.bytes = quick.bytes;
      PixFmt quick_pixels(quick.target), slow_pixels(slow.target);
      Bytes group_alpha(kWidth), covers(kWidth), colors(static_cast<size_t>(kWidth * (n + 1)));
      // The plane sends the same calls along another way; just the pixels are compared, not the
      // plane.
      slow_pixels.Paint().group_alpha = group_alpha.data();
      for (uint8_t& cover : covers) cover = any();
      for (int32_t x = 0; x < kWidth; ++x) make_color(&colors[static_cast<size_t>(x * (n + 1))], n);
      // At most 19 + 129 = 148, within the width of 150, so no line is cut off.
      const auto x = static_cast<int32_t>(random() % 20), count = static_cast<int32_t>(random() % 130);
      for (PixFmt* pixels : {&quick_pixels, &slow_pixels}) {
        if (round % 3 == 0) pixels->BlendHLine(x, 0, count, colors.data(), covers[0]);
        if (round % 3 == 1) pixels->BlendHLineCovers(x, 0, count, colors.data(), covers.data());
        if (round % 3 == 2) pixels->BlendColorHSpan(x, 0, count, colors.data(), covers.data(), 0);
      }
      ASSERT_EQ(quick.bytes, slow.bytes) << n << " components, round " << round;
    }
  }
}

// A stamp leaves what its shape leaves, also across the edges of the picture and of the clip.
TEST(PixFmt, StampsPaintAsTheirShapesDo) {
  std::mt19937 random(4);
  for (const int n : {1, 3, 4}) {
    for (int round = 0; round < 300; ++round) {
      Picture stamped(40, 30, n), filled(40, 30, n);
      for (uint8_t& byte : stamped.bytes) byte = static_cast<uint8_t>(round % 3 ? 255 : 0);
      filled.bytes = stamped.bytes;
      uint8_t color[5] = {10, 200, 30, 90, 255};
      // Byte n is the alpha, opaque in every other round.
      color[n] = static_cast<uint8_t>(round % 2 ? 255 : random());
      PremultiplyColor(color, n, true);
      // Whole pixels, from beyond the upper left edge on: an offset with a fraction would change
      // the covers, and the stamp could not match.
      const auto x = static_cast<int32_t>(random() % 50) - 10, y = static_cast<int32_t>(random() % 40) - 10;
      ScanlineRasterizer shape, moved;
      for (int i = 0; i < 5; ++i) {
        // Quarters of a pixel from 0 to 11.75, which doubles hold exactly, so moved keeps the
        // fractions of shape.
        const int32_t px = static_cast<int32_t>(random() % 48) * 16, py = static_cast<int32_t>(random() % 48) * 16;
        shape.LineTo(px / 64., py / 64.);
        moved.LineTo(px / 64. + x, py / 64. + y);
      }
      PixFmt stamped_pixels(stamped.target), filled_pixels(filled.target);
      if (round % 5 == 0) stamped_pixels.Paint().clip = filled_pixels.Paint().clip = {7, 3, 22, 19};
      stamped_pixels.BlendStamp(CoverStamp(shape), x, y, color);
      SpanColor same{};
      std::copy_n(color, n + 1, same.begin());
      FillShape(filled_pixels, moved, same, {});
      ASSERT_EQ(stamped.bytes, filled.bytes) << n << " components, round " << round;
    }
  }
}

// A diamond at the edge of each kind of target, cut with a clip mask
TEST(PixFmt, FillsShapes) {
  struct Case {
    int components;
    ColorPt color;
    ColorSpace space;
    Bytes full, half;  // on white
  };
  // Half cover takes the middle between colour and white: (51 + 255) / 2 = 153.
  const Case cases[] = {
      {1, ColorPt(0.2), ColorSpace::CreateDeviceGray(), {51, 255}, {153, 255}},
      {3, ColorPt(1, 0.5, 0), ColorSpace::CreateDeviceRGB(), {0, 128, 255, 255}, {127, 191, 255, 255}},
      {4, ColorPt(0, 0, 0, 1), ColorSpace::CreateDeviceCMYK(), {255, 255, 255, 0, 255}, {255, 255, 255, 127, 255}}};
  for (const Case& c : cases) {
    Picture picture(10, 10, c.components, 255);
    PixFmt pixels(picture.target);
    // A rectangle from (-4, -4) to (5.5, 8): column 5 is half covered and row 8 stays free. The
    // mask lets through what begins at column 2.
    ScanlineRasterizer shape;
    shape.Reset({-20, -20, 20, 20});
    shape.MoveTo(-4, -4);
    shape.LineTo(5.5, -4);
    shape.LineTo(5.5, 8);
    shape.LineTo(-4, 8);
    shape.Close();
    ScanlineRasterizer clip;
    clip.Reset({0, 0, 10, 10});
    clip.MoveTo(2, 0);
    clip.LineTo(10, 0);
    clip.LineTo(10, 10);
    clip.LineTo(2, 10);
    const ScanlineStorage mask(clip);
    const SpanColor color = pixels.UseColor(c.space, c.color, 1, {});
    FillShape(pixels, shape, color, {.mask = &mask});
    const Bytes white(static_cast<size_t>(c.components) + 1, 255);
    EXPECT_EQ(picture.At(1, 0), white);
    EXPECT_EQ(picture.At(2, 0), c.full);
    EXPECT_EQ(picture.At(4, 7), c.full);
    EXPECT_EQ(picture.At(5, 7), c.half);
    EXPECT_EQ(picture.At(6, 7), white);
    EXPECT_EQ(picture.At(4, 8), white);
    FillShape(pixels, shape, color, {.is_anti_aliased = false});
    EXPECT_EQ(picture.At(5, 0), c.full);
  }
}

TEST(PixFmt, SoftMasksLieAtTheirPlace) {
  Picture picture(8, 4, 3, 255);
  PixFmt pixels(picture.target);
  Bytes mask(6, 128);
  // The plane lies over columns 2 to 4 and rows 1 to 2; elsewhere outside_mask counts.
  pixels.Paint().soft_mask = CoveragePlane{PixArray<uint8_t>(mask.data(), 3, 2), 2, 1};
  pixels.Paint().outside_mask = 255;
  pixels.Paint().colors_have_alpha = false;
  pixels.Paint().const_alpha = 128;
  const uint8_t black[] = {0, 0, 0, 255};
  // The line begins and ends outside the picture. Opacity 128 leaves 127 of white; where mask 128
  // joins in, about 64 of 255 are taken, which leaves 191.
  for (int y = 0; y < 4; ++y) pixels.BlendHLine(-5, y, 100, black, 255);
  const Bytes inside{191, 191, 191, 255}, outside{127, 127, 127, 255};
  for (const auto& [x, y, expected] :
       {std::tuple(2, 1, inside), {4, 2, inside}, {1, 1, outside}, {5, 1, outside}, {3, 0, outside}, {3, 3, outside}})
    EXPECT_EQ(picture.At(x, y), expected) << x << ' ' << y;
}

// In a knockout group the last element counts, on the pixels with which the group began.
TEST(PixFmt, KnocksOut) {
  for (const bool is_isolated : {true, false}) {
    Picture picture(2, 1, 3, is_isolated ? 0 : 255);
    // A copy, since each element is put on the first pixels while the picture itself changes.
    const Bytes backdrop = picture.bytes;
    Bytes alpha(2), shape(2);
    PixFmt pixels(picture.target);
    pixels.Paint().knockout_backdrop = backdrop.data();
    pixels.Paint().group_alpha = alpha.data();
    pixels.Paint().group_shape = shape.data();
    const uint8_t red[] = {0, 0, 255, 255}, half_blue[] = {128, 0, 0, 128};
    pixels.BlendHLine(0, 0, 2, red, 255);
    pixels.BlendHLine(0, 0, 1, half_blue, 255);
    // No red is left: half blue lies on nothing, or on white as 128 + 127 = 255 and 0 + 127.
    EXPECT_EQ(picture.At(0, 0), is_isolated ? Bytes({128, 0, 0, 128}) : Bytes({255, 127, 127, 255}));
    EXPECT_EQ(picture.At(1, 0), Bytes({0, 0, 255, 255}));
    // Not the union with the red, which would be 255, but the alpha of the last element.
    EXPECT_EQ(alpha, Bytes({128, 255}));
    EXPECT_EQ(shape, Bytes({255, 255}));
  }
}

TEST(PixFmt, GuardsBringBackTheState) {
  Picture page(4, 4, 3), group(2, 2, 4);
  PixFmt pixels(page.target);
  {
    // The group has another size and number of components: (3, 3), painted below, lies outside its
    // 2 by 2 pixels, so the target must be back by then.
    PixFmt::StateGuard guard(pixels);
    pixels.SetTarget(group.target);
    pixels.Paint().blend_mode = BlendMode::multiply;
  }
  EXPECT_EQ(pixels.State().blend_mode, BlendMode::normal);
  // Grey of 7.5 is beyond the range and counts as 1.
  const SpanColor white = pixels.UseColor(ColorSpace::CreateDeviceGray(), ColorPt(7.5), 1, {});
  pixels.BlendHLine(3, 3, 1, white.data(), 255);
  EXPECT_EQ(page.At(3, 3), Bytes(4, 255));
}

}  // namespace
}  // namespace qox::PDF
