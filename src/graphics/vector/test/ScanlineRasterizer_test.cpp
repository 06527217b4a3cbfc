#include "graphics/vector/ScanlineRasterizer.h"

#include <gtest/gtest.h>

#include <random>

#include "graphics/vector/test/Judge.h"

namespace qox::PDF {
namespace {

using FillRule = ScanlineRasterizer::FillRule;

using Polygons = std::vector<std::vector<Point>>;

// The exact cover of a pixel: for each edge beside it, the height times what lies on its right
double ExactCover(const Polygons& polygons, bool is_even_odd, int x, int y) {
  double sum = 0;
  for (const auto& polygon : polygons) {
    for (size_t i = 0; i < polygon.size(); ++i) {
      Point a = polygon[i], b = polygon[(i + 1) % polygon.size()];
      const double direction = a.y < b.y ? 1 : -1;
      if (a.y > b.y) std::swap(a, b);
      const double top = std::max<double>(a.y, y), height = std::min<double>(b.y, y + 1) - top;
      constexpr int kSteps = 1000;
      for (int k = 0; k < kSteps && height > 0; ++k) {
        const double at = a.x + (b.x - a.x) * (top + height * (k + 0.5) / kSteps - a.y) / (b.y - a.y);
        sum += std::clamp(x + 1 - at, 0., 1.) * height * direction / kSteps;
      }
    }
  }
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
        p = {static_cast<double>(random() % std::min(reach * 64, kWidth * 64)) / 64,
             static_cast<double>(random() % std::min(reach * 64, kHeight * 64)) / 64};
      }
    }
    for (const bool is_even_odd : {false, true}) {
      raster.Reset({0, 0, kWidth, kHeight});
      raster.SetRule(is_even_odd ? FillRule::even_odd : FillRule::non_zero);
      for (const auto& polygon : polygons) {
        raster.MoveTo(polygon[0].x, polygon[0].y);
        for (const Point p : polygon) raster.LineTo(p.x, p.y);
      }
      const Covers ours = Draw(raster, kWidth, kHeight);
      const Covers theirs = DrawWithFreeType(library, polygons, is_even_odd, kWidth, kHeight);
      for (int i = 0; i < kWidth * kHeight; ++i) {
        if (std::abs(ours[i] - theirs[i]) <= 2) continue;
        // FreeType rounds, too: a few times in millions by three.
        ASSERT_NEAR(ours[i], theirs[i], 3);
        ASSERT_NEAR(ours[i], ExactCover(polygons, is_even_odd, i % kWidth, i / kWidth), 1.1);
      }
    }
  }
  FT_Done_FreeType(library);
}

}  // namespace
}  // namespace qox::PDF
