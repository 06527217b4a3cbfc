/*
 * Checks the scanline rasterizer against FreeType, against a calculation of pixel covers and
 * against itself. Outlines go in through MoveTo and LineTo and are read back as rows, as whole
 * pictures or as an area. The random shapes come from fixed seeds, so a failure can be repeated.
 * Some tests use one rasterizer for many shapes, so a reset has to remove what came before.
 */
#include "graphics/vector/ScanlineRasterizer.h"

#include <gtest/gtest.h>

#include <random>

#include "graphics/vector/ScanlineStorage.h"
#include "graphics/vector/test/Judge.h"

namespace qox::inline Geometry {
namespace {

using FillRule = ScanlineRasterizer::FillRule;

using Polygons = std::vector<std::vector<Point>>;

// The exact cover of a pixel: for each edge beside it, the height times what lies on its right
double ExactCover(const Polygons& polygons, bool is_even_odd, int x, int y) {
  double sum = 0;
  for (const auto& polygon : polygons) {
    for (size_t i = 0; i < polygon.size(); ++i) {
      Point a = polygon[i], b = polygon[(i + 1) % polygon.size()];
      // Edges that go up count against those that go down, so to the right of a whole shape they
      // cancel out.
      const double direction = a.y < b.y ? 1 : -1;
      if (a.y > b.y) std::swap(a, b);
      // Just the part of the edge within the row counts. Horizontal edges have no height here,
      // which keeps the division below from being one by 0.
      const double top = std::max<double>(a.y, y), height = std::min<double>(b.y, y + 1) - top;
      constexpr int kSteps = 1000;
      for (int k = 0; k < kSteps && height > 0; ++k) {
        const double at = a.x + (b.x - a.x) * (top + height * (k + 0.5) / kSteps - a.y) / (b.y - a.y);
        // An edge at x + 0.25 leaves 0.75 of the pixel on its right.
        sum += std::clamp(x + 1 - at, 0., 1.) * height * direction / kSteps;
      }
    }
  }
  // Even-odd folds the sum: a winding of 2 gives 0, one of 1.5 gives 0.5.
  sum = std::abs(is_even_odd ? std::remainder(sum, 2) : sum);
  return std::min(sum * 256, 255.);
}

TEST(ScanlineRasterizer, CoversPixelsAsFreeTypeDoes) {
  FT_Library library;
  ASSERT_EQ(FT_Init_FreeType(&library), 0);
  constexpr int kWidth = 150, kHeight = 70;
  std::mt19937 random(5);
  ScanlineRasterizer raster;
  for (int round = 0; round < 2000; ++round) {
    Polygons polygons(1 + random() % 3);
    const int reach = round % 3 == 0 ? 12 : 1000;  // small ones have many edges in a pixel
    for (auto& polygon : polygons) {
      polygon.resize(3 + random() % 12);
      for (Point& p : polygon) {
        // Multiples of 1/64 are exact in FreeType's coordinates, so both draw the same shape.
        p = {static_cast<double>(random() % std::min(reach * 64, kWidth * 64)) / 64,
             static_cast<double>(random() % std::min(reach * 64, kHeight * 64)) / 64};
      }
    }
    for (const bool is_even_odd : {false, true}) {
      raster.Reset({0, 0, kWidth, kHeight});
      raster.SetRule(is_even_odd ? FillRule::even_odd : FillRule::non_zero);
      for (const auto& polygon : polygons) {
        raster.MoveTo(polygon[0].x, polygon[0].y);
        // The first point comes twice, which adds an edge without length; the way back to it is
        // left to the rasterizer to close.
        for (const Point p : polygon) raster.LineTo(p.x, p.y);
      }
      const Covers ours = Draw(raster, kWidth, kHeight);
      const Covers theirs = DrawWithFreeType(library, polygons, is_even_odd, kWidth, kHeight);
      for (int i = 0; i < kWidth * kHeight; ++i) {
        if (std::abs(ours[i] - theirs[i]) <= 2) continue;
        // FreeType rounds, too: a few times in millions by three.
        ASSERT_NEAR(ours[i], theirs[i], 3);
        // A difference of three is accepted only when ours lies next to the exact cover.
        ASSERT_NEAR(ours[i], ExactCover(polygons, is_even_odd, i % kWidth, i / kWidth), 1.1);
      }
    }
  }
  FT_Done_FreeType(library);
}

// What is clipped away must leave the rest as it was.
TEST(ScanlineRasterizer, ClipsWithoutATrace) {
  std::mt19937 random(3);
  ScanlineRasterizer whole, part;
  for (int round = 0; round < 300; ++round) {
    whole.Reset({0, 0, 300, 300});
    part.Reset({100, 100, 160, 140});
    for (int i = 0; i < 9; ++i) {
      const double x = random() % 9000 / 30., y = random() % 9000 / 30.;
      whole.LineTo(x, y);
      part.LineTo(x, y);
    }
    const Covers all = Draw(whole, 300, 300), cut = Draw(part, 300, 300);
    for (size_t y = 100; y < 140; ++y) {
      for (size_t x = 100; x < 160; ++x) ASSERT_NEAR(all[y * 300 + x], cut[y * 300 + x], 1) << round;
    }
  }
}

TEST(ScanlineRasterizer, SurvivesCoordinatesFromAnywhere) {
  const double wild[] = {0, 5, 1e9, -1e300, std::numeric_limits<double>::infinity(), std::nan(""), 1e-300, 9.5};
  std::mt19937 random(1);
  ScanlineRasterizer raster;
  raster.Reset({0, 0, 10, 10});
  for (int i = 0; i < 20000; ++i) {
    random() % 8 ? raster.LineTo(wild[random() % 8], wild[random() % 8]) : raster.MoveTo(wild[random() % 8], 3);
  }
  Draw(raster, 11, 11);  // throws when pixels lie outside
}

TEST(ScanlineRasterizer, BeginsAnewAfterItsRowsWereRead) {
  ScanlineRasterizer raster;
  raster.Reset({0, 0, 20, 20});
  const auto add_box = [&raster](double x1, double y1, double x2, double y2) {
    raster.MoveTo(x1, y1);
    raster.LineTo(x2, y1);
    raster.LineTo(x2, y2);
    raster.LineTo(x1, y2);
  };
  const auto area = [&raster] { return ScanlineStorage(raster).Area(); };
  add_box(1, 1, 5, 5);
  // This box lies inside the first and adds nothing by winding; even-odd cuts its 4 pixels out of
  // the 16.
  add_box(3, 3, 5, 5);
  EXPECT_EQ(area(), 16);
  EXPECT_EQ(area(), 16);
  raster.SetRule(FillRule::even_odd);
  EXPECT_EQ(area(), 12);
  // Once rows were read, a new shape replaces the old ones. The box is cut off at 20, so 10 by 2
  // pixels remain.
  add_box(10, 10, 40, 12);
  EXPECT_EQ(area(), 20);

  raster.Reset();
  raster.SetBoundsOnly(true);
  add_box(2.5, 3.5, 7.5, 8.5);
  // With bounds only there are no rows to sweep, but the box is known. Its last pixels are
  // included.
  EXPECT_FALSE(raster.Rewind());
  EXPECT_EQ(raster.Bounds(), (PixelBox{2, 3, 7, 8}));
  raster.SetBoundsOnly(false);

  raster.Reset();
  add_box(2.99, 3.99, 7.01, 8.01);
  Scanline row;
  ASSERT_TRUE(raster.Rewind());
  for (int y = 3; y <= 8; ++y) {
    ASSERT_TRUE(raster.SweepBinary(row));
    ASSERT_EQ(row.Spans().size(), 1u);
    const bool is_edge = y == 3 || y == 8;  // an edge of 1/100 is seen, a corner isn't
    EXPECT_EQ(row.Spans()[0].x, is_edge ? 3 : 2);
    // A negative length marks a span that has one cover for its whole length: pixels 3 to 6 in the
    // edge rows, 2 to 7 between them.
    EXPECT_EQ(row.Spans()[0].length, is_edge ? -4 : -6);
  }
  EXPECT_FALSE(raster.SweepBinary(row));
}

TEST(ScanlineRasterizer, AddsOutlinesInOtherPlaces) {
  const auto add_star = [](ScanlineRasterizer& raster, double x, double y) {
    for (const Point p : {Point{3, 1}, {8.3, 9.1}, {0.2, 4}, {9, 4.7}, {1.1, 9.6}}) raster.LineTo(p.x + x, p.y + y);
  };
  ScanlineRasterizer here, there, moved;
  add_star(here, 0, 0);
  add_star(there, 2.25, 5.5);
  constexpr int32_t kUnits = ScanlineRasterizer::kUnits;
  // The shift of 2.25 and 5.5 pixels is given in whole units and so changes no rounding: the
  // covers must be equal.
  moved.AddOutline(here.GetOutline(), 2 * kUnits + kUnits / 4, 5 * kUnits + kUnits / 2);
  EXPECT_EQ(moved.Bounds(), there.Bounds());
  const Covers covers = Draw(there, 20, 20);
  EXPECT_EQ(Draw(moved, 20, 20), covers);
  Covers at_once(covers.size());
  const PixelBox box = there.Bounds();
  // Draw starts at the corner of the bounds, so the pointer has to be moved there.
  there.Draw(&at_once[static_cast<size_t>(box.y1 * 20 + box.x1)], 20);
  EXPECT_EQ(at_once, covers);
}

TEST(ScanlineRasterizer, HasGamma) {
  ScanlineRasterizer raster;
  raster.SetGamma(2.2);
  raster.SetGamma(0);
  // A gamma of 0 is ignored: the table still has 255 * (128 / 255) ^ 2.2, about 56.
  EXPECT_EQ(raster.CoverTable()[128], 56);
  EXPECT_EQ(raster.CoverTable()[255], 255);
}

}  // namespace
}  // namespace qox::inline Geometry
