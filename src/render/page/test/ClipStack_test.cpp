/*
 * Checks that a clip path is cut with the levels below it, that popping brings back the earlier
 * box and coverage, and that a copy keeps its own state. The boxes end in the middle of pixels, so
 * a mask's area also shows whether partly covered edges are counted right.
 */
#include "render/page/ClipStack.h"

#include <gtest/gtest.h>

#include "graphics/vector/PathStorage.h"

namespace qox::PDF {
namespace {

// Half of each pixel on the two long sides is covered.
PathStorage MakeBox(double x1, double x2) {
  PathStorage path;
  path.MoveTo(x1, 0);
  path.LineTo(x2, 0);
  path.LineTo(x2, 10);
  path.LineTo(x1, 10);
  path.Close();
  return path;
}

TEST(ClipStack, EachLevelIsCutWithThoseBelow) {
  constexpr auto kRule = ScanlineRasterizer::FillRule::non_zero;
  ClipStack clips(Rect(0, 0, 20, 10));
  EXPECT_EQ(clips.Mask(), nullptr);
  PathStorage wide = MakeBox(2.5, 12.5), narrow = MakeBox(6.5, 16.5);
  EXPECT_TRUE(clips.ClipPath(wide, kRule));
  const ClipStack copy = clips;
  clips.Push();
  EXPECT_TRUE(clips.ClipPath(narrow, kRule));
  EXPECT_EQ(clips.Box().x1, 6);
  // The two boxes share 6.5 to 12.5 on ten rows, which makes 60.
  EXPECT_NEAR(clips.Mask()->Area(), 60, 0.5);
  clips.Push();
  EXPECT_FALSE(clips.ClipBox(Rect(14, 0, 20, 10)));
  EXPECT_TRUE(clips.IsEmpty());
  clips.PopTo(1);
  EXPECT_EQ(clips.Box().x1, 2);
  EXPECT_NEAR(clips.Mask()->Area(), 100, 0.5);
  EXPECT_NEAR(copy.Mask()->Area(), 100, 0.5);
}

// One path after the other, never drawn through until the end
TEST(ClipStack, ManyPathsOnOneLevelAreNoProblem) {
  ClipStack clips(Rect(0, 0, 20, 10));
  PathStorage path = MakeBox(2.5, 12.5);
  for (int i = 0; i < 100000; ++i) clips.ClipPath(path, ScanlineRasterizer::FillRule::non_zero);
  const ClipStack undrawn = clips;
  // The copy must do without the stack it was made from.
  clips = ClipStack();
  EXPECT_EQ(undrawn.Box().x2, 13);
}

}  // namespace
}  // namespace qox::PDF
