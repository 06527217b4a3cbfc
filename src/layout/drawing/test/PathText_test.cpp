/*
 * Checks how path text becomes points, when a change of the look splits it into shapes, and how a
 * path is fitted around the pen. Expected places are in units, 40 to a point.
 */
#include "layout/drawing/PathText.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"

namespace qox::Layout {
namespace {

// In the second case the further pair is a line from the last place: 10 + 30 points make 1600
// units. S mirrors the last control: (10, 10) seen from (10, 0) gives (10, -10), so (400, -400).
TEST(PathTextTest, ReadsSteps) {
  const struct {
    const char* text;
    std::vector<Vec> points;
  } cases[] = {
      {"M10 20 30 40", {{400, 800}, {1200, 1600}}},
      {"m10 20 30 40", {{400, 800}, {1600, 2400}}},
      {"M0,0L10-5", {{0, 0}, {400, -200}}},
      {"M1e-1 0 H10 V10 ZL0 0", {{4, 0}, {400, 0}, {400, 400}, {0, 0}}},
      {"M0 0C0 10 10 10 10 0S20-10 20 0", {{0, 0}, {0, 400}, {400, 400}, {400, 0}, {400, -400}, {800, -400}, {800, 0}}},
      {"{h:2}{hi:t}M10 0L", {{1280, 0}, {0, 0}}},
      {"{nothing", {}},
  };
  for (const auto& one : cases) {
    const std::vector<Shape> shapes = ReadPathText(one.text);
    EXPECT_EQ(shapes.empty() ? std::vector<Vec>() : shapes[0].points, one.points) << one.text;
  }
  EXPECT_THROW(ReadPathText("M0 0A1 1 0 0 1 5 5"), Common::Exception);
}

TEST(PathTextTest, AnotherLookBeginsAnotherShape) {
  const std::vector<Shape> shapes = ReadPathText("{s:FFFF0000}{w:2}M0 0L10 0{f:80}L10 10{ec:r}");
  ASSERT_EQ(shapes.size(), 2u);
  EXPECT_EQ(shapes[0].stroke, 0xFFFF0000);
  EXPECT_EQ(shapes[0].width, 80);
  EXPECT_EQ(shapes[1].fill, 0x80u);
  EXPECT_EQ(shapes[1].points, (std::vector<Vec>{{400, 400}}));
}

TEST(PathTextTest, FitsAroundThePen) {
  Shape shape = ReadPathText("M10 10L30 20")[0];
  // The path is 20 points wide and 10 high, so it shrinks to a quarter, and its middle (20, 15)
  // goes to the pen.
  FitAroundPen(shape, {5});
  EXPECT_EQ(shape.points, (std::vector<Vec>{{-100, -50}, {100, 50}}));
}

}  // namespace
}  // namespace qox::Layout
