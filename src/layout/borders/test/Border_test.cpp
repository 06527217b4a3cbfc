/*
 * Checks the exact rectangles and strokes that DrawBorder sends to a handler for a box at {1000,
 * 1000} of 500 by 300. A Reader collects them, and the tests compare places, colours and numbers
 * of lines.
 */
#include "layout/borders/Border.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

#include "layout/drawing/ContentHandler.h"
#include "layout/drawing/Shape.h"

namespace qox::Layout {
namespace {

constexpr uint32_t kRed = 0xFFFF0000, kDarkRed = 0xFF7F0000;

// Places are kept as they come, without adding up moves of the pen, which is enough because
// DrawBorder makes none.
struct Reader : iContentHandler {
  void FillRect(Area area, uint32_t color) override { rects.push_back({area, color}); }
  void AddShape(const std::shared_ptr<const Shape>& shape) override { shapes.push_back(*shape); }
  std::vector<std::pair<Area, uint32_t>> rects;
  std::vector<Shape> shapes;
};

auto Draw(const BoxBorder& border) {
  Reader reader;
  DrawBorder(border, {1000, 1000, 500, 300}, reader);
  return reader.rects;
}
// Exactly one match is wanted, so a line that is drawn twice fails as well.
bool Has(const std::vector<std::pair<Area, uint32_t>>& rects, Area area, uint32_t color) {
  return std::ranges::count(rects, std::pair(area, color)) == 1;
}

TEST(BorderTest, EachSideHasItsOwnLine) {
  BoxBorder border;
  border[Direction::up] = {40, 10, kRed};
  border[Direction::right] = {20, 0, kRed, LineKind::raised};
  border[Direction::down] = {40, 0, 0x00FF0000};  // nothing to see
  const auto rects = Draw(border);
  EXPECT_EQ(rects.size(), 2u);
  // The upper line begins 40 + 10 above the box and is 20 longer than it, since it also covers the
  // corner on the right.
  EXPECT_TRUE(Has(rects, {1000, 950, 520, 40}, kRed));
  EXPECT_TRUE(Has(rects, {1500, 990, 20, 310}, kDarkRed));
}

TEST(BorderTest, SeveralLinesAreBoxesInsideEachOther) {
  const Border side{40, 0, kRed, LineKind::thick_thin};
  EXPECT_EQ(side.GetWidth(), 60);
  const auto rects = Draw({{side, side, side, side}});
  // Four sides with two lines each; the gaps add no rectangles.
  EXPECT_EQ(rects.size(), 8u);
  EXPECT_TRUE(Has(rects, {940, 940, 620, 40}, kRed)) << "the thick one above";
  EXPECT_TRUE(Has(rects, {990, 990, 520, 10}, kRed)) << "the thin one above";
  EXPECT_TRUE(Has(rects, {1500, 1000, 10, 300}, kRed)) << "the thin one on the right";
}

TEST(BorderTest, DashesLieInTheMiddleOfTheirLine) {
  BoxBorder border;
  border[Direction::left] = {40, 0, kRed, LineKind::dashes};
  Reader reader;
  DrawBorder(border, {1000, 1000, 500, 300}, reader);
  ASSERT_EQ(reader.shapes.size(), 1u);
  // The line covers x from 960 to 1000, and its dashes are 3 times its width of 40.
  EXPECT_EQ(reader.shapes[0].points, (std::vector<Vec>{{980, 1000}, {980, 1300}}));
  EXPECT_EQ(reader.shapes[0].dashes, (std::vector<Unit>{120, 120}));
}

}  // namespace
}  // namespace qox::Layout
