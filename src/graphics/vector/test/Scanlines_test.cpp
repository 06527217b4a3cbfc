/*
 * Checks stored scanlines and what is done with them: combining shapes, moving and seeking rows,
 * clipping to boxes and filling pixels. Random shapes are rasterized into storages and unfolded
 * into one cover a pixel, from 0 for empty to 255 for full, and their combinations are compared
 * with arithmetic on these covers. A span either has a cover for each pixel or one for its whole
 * length, and the tests meet both kinds.
 */
#include <gtest/gtest.h>

#include <random>

#include "graphics/vector/ClipBoxes.h"
#include "graphics/vector/ScanlineBoolean.h"
#include "graphics/vector/ScanlineRasterizer.h"
#include "graphics/vector/SpanFill.h"

namespace qox::inline Geometry {
namespace {

constexpr int kSize = 60;
using Picture = std::vector<int>;

Picture Draw(const ScanlineStorage& shape) {
  Picture picture(kSize * kSize);
  Scanline row;
  for (int y = 0; y < kSize; ++y) {
    if (!shape.GetRow(y, row)) continue;
    int32_t end = 0;
    for (const CoverSpan& span : row.Spans()) {
      // Spans must come from left to right and may touch but not overlap.
      EXPECT_GE(span.x, end);
      end = span.Last() + 1;
      for (int32_t i = 0; i < span.Count(); ++i) {
        picture.at(static_cast<size_t>(y * kSize + span.x + i)) = span.covers[span.IsUniform() ? 0 : i];
      }
    }
  }
  return picture;
}

ScanlineStorage MakeShape(std::mt19937& random) {
  ScanlineRasterizer raster;
  const double size = 5 + random() % 55;
  raster.Reset({0, 0, kSize, kSize});
  const auto coordinate = [&] {
    return random() % 2 ? std::floor(random() % 100 * size / 100) : random() % 100 * size / 100;
  };
  for (int i = 0; i < 5; ++i) raster.LineTo(coordinate(), coordinate());
  if (random() % 2) {  // half covers all over
    ScanlineRasterizer::Covers covers = raster.CoverTable();
    for (uint8_t& cover : covers) cover /= 2;
    raster.SetCoverTable(covers);
  }
  return ScanlineStorage(raster);
}

TEST(Scanlines, ShapesAreCombinedPixelByPixel) {
  // The shift divides by 256 rather than 255, so two full covers, 255 * 255 = 65025, would end at
  // 254.
  const auto scaled = [](int product) { return product == 65025 ? 255 : product >> 8; };
  std::mt19937 random(7);
  for (int round = 0; round < 500; ++round) {
    const ScanlineStorage a = MakeShape(random), b = MakeShape(random);
    const Picture pa = Draw(a), pb = Draw(b);
    const Picture both = Draw(Intersect(a, b)), rest = Draw(Subtract(a, b)), all = Draw(Unite(a, b));
    for (size_t i = 0; i < pa.size(); ++i) {
      // Beside full covers that share a span the others stay, too.
      const bool is_kept = (pa[i] == 255 || pb[i] == 255) && both[i] == std::min(pa[i], pb[i]);
      ASSERT_TRUE(is_kept || both[i] == scaled(pa[i] * pb[i]));
      // Where only one shape has pixels its cover stays.
      ASSERT_EQ(rest[i], pb[i] ? scaled(pa[i] * (255 - pb[i])) : pa[i]);
      ASSERT_EQ(all[i], pa[i] && pb[i] ? scaled(65025 - (255 - pa[i]) * (255 - pb[i])) : pa[i] + pb[i]);
    }
  }
}

Scanline MakeRow(int32_t y, std::initializer_list<std::pair<int, std::vector<uint8_t>>> spans) {
  Scanline row;
  row.SetY(y);
  for (const auto& [x, covers] : spans) row.AddCells(x, static_cast<int32_t>(covers.size()), covers.data());
  return row;
}

TEST(Scanlines, StoredRowsAreFoundAndMoved) {
  ScanlineStorage shape;
  // Cells 5 to 8 touch and become one span. One of them is empty, so 3 pixels in 3 rows make an
  // area of 9.
  for (const int y : {3, 4, 9}) shape.Append(MakeRow(y, {{5, {255, 0, 255}}, {8, {255}}}));
  EXPECT_EQ(shape.Bounds(), (PixelBox{5, 3, 8, 9}));
  EXPECT_EQ(shape.Area(), 9);
  ScanlineStorage moved = shape.Moved(-5, -3);
  Scanline row;
  EXPECT_FALSE(moved.GetRow(2, row));
  // The rows are now 0, 1 and 6, so seeking 2 finds 6.
  moved.SeekRow(2);
  ASSERT_TRUE(moved.Sweep(row));
  EXPECT_EQ(row.Y(), 6);
  EXPECT_EQ(row.Spans().size(), 1u);
  EXPECT_EQ(row.Spans()[0].x, 0);
  // Seeking goes forward only: rows that were passed aren't swept again.
  moved.SeekRow(0);
  EXPECT_FALSE(moved.Sweep(row));
}

TEST(Scanlines, LongRowsKeepTheirCovers) {
  Scanline row;
  // Single cells and spans alternate, and the pointers to their covers must stay right while the
  // row grows.
  for (int x = 0; x < 5000; ++x) x % 3 ? row.AddCell(x, static_cast<uint8_t>(x)) : row.AddSpan(x, 1, 7);
  for (const CoverSpan& span : row.Spans()) {
    for (int i = 0; i < span.Count(); ++i) {
      const int x = span.x + i;
      ASSERT_EQ(span.covers[i], x % 3 ? static_cast<uint8_t>(x) : 7);
    }
  }
}

TEST(Scanlines, PaintStaysInItsBoxes) {
  ClipBoxes boxes(100, 50);
  boxes.Clear();
  // Corners may come in reverse, boxes are cut to the area of 100 by 50, and one beyond its right
  // edge is dropped.
  boxes.Add(10, 5, 2, 1);
  boxes.Add(-5, -5, 3, 3);
  boxes.Add(200, 0, 300, 9);
  ASSERT_EQ(boxes.Boxes().size(), 2u);
  EXPECT_EQ(boxes.Boxes()[1], (PixelBox{0, 0, 3, 3}));
  EXPECT_EQ(boxes.Bounds(), (PixelBox{0, 0, 10, 5}));

  Scanline row = MakeRow(4, {{0, {1, 2, 3, 4}}}), clipped;
  row.AddSpan(4, 90, 9);
  EXPECT_FALSE(ClipScanline(row, boxes.Boxes()[1], clipped));
  ASSERT_TRUE(ClipScanline(row, boxes.Boxes()[0], clipped));
  // Pixels 2 to 10 remain: the covers 3 and 4, then seven of the uniform span.
  ASSERT_EQ(clipped.Spans().size(), 2u);
  EXPECT_EQ(*clipped.Spans()[0].covers, 3);
  EXPECT_EQ(clipped.Spans()[1].length, -7);

  std::vector<uint8_t> pixels(5 * 9, 255);
  // Nine bytes a row are three pixels, though the spans go on to pixel 93. The covers aren't used:
  // at an alpha of 128 a 255 goes half way to 0 and becomes 127, or half way to 100 and becomes
  // 177.
  FillSpansRGB(row, PixArray<uint8_t>(pixels.data(), 9, 5), {0, 255, 100, 128});
  EXPECT_EQ(std::vector<uint8_t>(pixels.end() - 4, pixels.end()), (std::vector<uint8_t>{177, 127, 255, 177}));
}

}  // namespace
}  // namespace qox::inline Geometry
