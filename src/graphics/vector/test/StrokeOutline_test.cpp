/*
 * Checks that the outline of a pen stroke is closed, has the expected number of points and grows
 * wider with the pressure.
 */
#include <gtest/gtest.h>

#include "graphics/vector/StrokeOutlineBuilder.h"

namespace qox::inline Geometry {
namespace {

TEST(StrokeOutlineBuilder, IsAsWideAsThePenIsPressed) {
  const struct {
    int points;
    double pressure;
    // Up to two points make 13, and each further one adds 6: 13 + 38 * 6 = 241 for 40 points.
    size_t size;  // of the outline
    // A pen of 10 is 6 wide without pressure and 14 at full pressure.
    double width;
  } kCases[] = {{1, 0, 13, 6}, {1, 1, 13, 14}, {2, 1, 13, 14}, {3, 0, 19, 6}, {4, 1, 25, 14}, {40, 1, 241, 14}};
  for (const auto& c : kCases) {
    StrokeOutlineBuilder builder(10);
    EXPECT_TRUE(builder.GetOutline().empty());
    for (int i = 0; i < c.points; ++i) builder.AddPoint({i * 5., 0}, c.pressure);
    const std::vector<Point> outline = builder.GetOutline();
    ASSERT_EQ(outline.size(), c.size);
    EXPECT_EQ(outline.front(), outline.back());
    EXPECT_EQ(builder.GetOutline(), outline);
    const auto [lowest, highest] = std::ranges::minmax(outline, {}, &Point::y);
    EXPECT_NEAR(highest.y - lowest.y, c.width, 1e-9);
  }
}

TEST(StrokeOutlineBuilder, APenThatDoesntMoveMakesADot) {
  StrokeOutlineBuilder builder(10);
  for (int i = 0; i < 5; ++i) {
    builder.AddPoint({5, 5}, 1);
    // A repeated point must not lengthen the outline.
    EXPECT_EQ(builder.GetOutline().size(), 13u);
  }
}

TEST(StrokeOutlineBuilder, LastSegmentsBeginStraight) {
  StrokeOutlineBuilder builder(10);
  for (int i = 0; i < 40; ++i) builder.AddPoint({i * 5., 0}, 1);
  EXPECT_EQ(builder.GetLastSegmentOutline(1, true).size(), 61u);
  // A count beyond the length of the stroke gives what there is, and a negative one gives nothing.
  EXPECT_EQ(builder.GetLastSegmentOutline(100, false).size(), 235u);
  EXPECT_TRUE(builder.GetLastSegmentOutline(-1, true).empty());
}

}  // namespace
}  // namespace qox::inline Geometry
