/*
 * Runs the compositing functions on a few pixels with known results: cover or mask blends between
 * the old and the new value, and bytes that are not colour keep theirs when inverting and tinting.
 */
#include "render/pixel/Composite.h"

#include <gtest/gtest.h>

namespace qox::PDF {
namespace {

using Bytes = std::vector<uint8_t>;

TEST(Composite, InvertsWhatARowCovers) {
  for (const int size : {3, 4}) {
    Bytes pixels;
    for (int i = 0; i < 4; ++i)
      pixels.insert(pixels.end(), {10, 20, 30}), pixels.resize(static_cast<size_t>((i + 1) * size), 9);
    Scanline row;
    row.AddCells(0, 2, Bytes{0, 128}.data());
    row.AddSpan(3, 50, 255);  // ends outside
    // Full cover gives the distance from the colour, 255 - 10 = 245; cover 128 goes about half way
    // there, 10 + 235 * 128 / 255 = 128.
    InvertScanline(row, PixArray<uint8_t>(pixels.data(), 4 * size, 1), size, {255, 0, 255});
    const Bytes expected[] = {{10, 20, 30}, {128, 20, 128}, {10, 20, 30}, {245, 20, 225}};
    for (int i = 0; i < 4; ++i) {
      const auto at = pixels.begin() + i * size;
      EXPECT_EQ(Bytes(at, at + 3), expected[i]) << i;
      if (size == 4) {
        EXPECT_EQ(at[3], 9);
      }
    }
  }
}

TEST(Composite, TintsAndMultiplies) {
  uint32_t pixels[] = {0x80102030, 0x80102030, 0x80102030};
  uint8_t mask[] = {0, 255, 128};
  // Mask 128 moves 0x30 towards 0xFF by 207 * 128 / 255, which gives 0x98.
  TintThroughMask(PixArray<uint32_t>(pixels, 3, 1), PixArray<uint8_t>(mask, 3, 1), {0xFF, 0, 0x40, 255});
  EXPECT_EQ(pixels[0], 0x80102030u);
  EXPECT_EQ(pixels[1], 0x804000FFu);
  EXPECT_EQ(pixels[2], 0x80281098u);

  uint32_t picture[] = {0xFF804020, 0xFF804020, 0xFF804020, 0};
  uint32_t source[] = {0xFFFFFFFF, 0, 0xFF000000, 0x80402010};
  // An empty source leaves the picture as it is, and on an empty picture the source arrives
  // unchanged.
  MultiplyComposite(PixArray<uint32_t>(picture, 4, 1), PixArray<uint32_t>(source, 4, 1));
  EXPECT_EQ(Bytes(reinterpret_cast<uint8_t*>(picture), reinterpret_cast<uint8_t*>(picture + 4)),
            Bytes({0x20, 0x40, 0x80, 0xFF, 0x20, 0x40, 0x80, 0xFF, 0, 0, 0, 0xFF, 0x10, 0x20, 0x40, 0x80}));
}

}  // namespace
}  // namespace qox::PDF
