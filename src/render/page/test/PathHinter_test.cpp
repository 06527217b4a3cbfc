/*
 * Checks how outlines are moved to whole pixels before they are drawn: boxes for fills and clips,
 * straight lines for strokes, and fills without area, which turn into lines. A unit matrix makes
 * the numbers of a path pixels, and the result is read back from the hinter as a box or a path. A
 * hinter remembers what it has moved until Reset, so the tables take a new one for each case.
 */
#include "render/page/PathHinter.h"

#include <gtest/gtest.h>

#include "graphics/vector/PathCodes.h"

namespace qox::PDF {
namespace {

constexpr uint8_t kBox[] = {e_rect};
constexpr uint8_t kLine[] = {e_moveto, e_lineto};

std::string Text(const Rect& r) {
  char text[80];
  std::snprintf(text, sizeof text, "%.1f %.1f %.1f %.1f", r.x1, r.y1, r.x2, r.y2);
  return text;
}

TEST(PathHinter, BoxesGetWholeSizes) {
  // For clips the step from one pixel to two comes just after a width of 1.25, which is 640 / 512.
  const struct {
    bool is_clip;
    double numbers[4];  // x, y, width, height
    const char* box;
  } kCases[] = {
      {false, {5.3, 5.3, 10.4, 3.2}, ""},  // small ones stay
      {false, {5.3, 5.3, 20.2, 3.2}, "5.0 5.0 25.0 8.0"},
      {false, {5.3, 5.3, 20.4, 3.2}, "5.0 5.0 26.0 8.0"},
      {true, {5.2, 5.2, 0.3, 10}, "5.0 5.0 6.0 15.0"},
      {true, {5, 5, 640 / 512., 10}, "5.0 5.0 6.0 15.0"},
      {true, {5, 5, 641 / 512., 10}, "5.0 5.0 7.0 15.0"},
      {false, {2045867, 0, 20, 20}, ""},  // too far away
  };
  for (const auto& c : kCases) {
    PathHinter hinter;
    const PathView path{kBox, c.numbers};
    const bool is_hinted = c.is_clip ? hinter.HintClip(path, {}, true) : hinter.HintFill(path, {}, true);
    const Rect old(c.numbers[0], c.numbers[1], c.numbers[0] + c.numbers[2], c.numbers[1] + c.numbers[3]);
    EXPECT_EQ(Text(is_hinted ? hinter.Box() : old), *c.box ? c.box : Text(old));
  }
}

// Upright lines fill whole pixels; the single line of a path may get another width.
TEST(PathHinter, StrokesFillWholePixels) {
  // A line one pixel wide must have its middle at 5.5 to fill the row from 5 to 6; one of two
  // pixels has it at 5 and fills 4 to 6. A rise of 0.5 is too steep over 10 pixels, but not over
  // 30.
  const struct {
    double numbers[4];
    double width, new_width, y;  // 0: it stays
  } kCases[] = {
      {{0, 5.2, 30, 5.2}, 1, 1, 5.5}, {{0, 5.2, 30, 5.2}, 2, 2, 5}, {{0, 5.2, 30, 5.2}, 0.1, 1, 5.5},
      {{0, 5, 10, 5.5}, 1, 0, 0},     {{0, 5, 30, 5.5}, 1, 1, 5.5},
  };
  for (const auto& c : kCases) {
    PathHinter hinter;
    double width = c.width;
    ASSERT_EQ(hinter.HintStroke({kLine, c.numbers}, {}, width), c.new_width != 0) << c.numbers[3] << ' ' << c.width;
    if (!c.new_width) continue;
    EXPECT_EQ(width, c.new_width) << c.width;
    EXPECT_EQ(hinter.Hinted().numbers[1], c.y) << c.width;
  }
}

TEST(PathHinter, TheSameCoordinateMovesTheSameWayInEveryElement) {
  PathHinter hinter;
  const double first[] = {5.3, 5.3, 20.2, 20.2}, second[] = {5.3, 40, 3, 3};
  ASSERT_TRUE(hinter.HintFill({kBox, first}, {}, true));
  ASSERT_TRUE(hinter.HintFill({kBox, second}, {}, true));
  EXPECT_EQ(hinter.Box().x1, 5);
  // On pixels of their own, too
  hinter.SaveState();
  hinter.PushOffset(3, 0);
  // With the offset of 3 this is 5.3 again, which went to 5, so 2 is expected here.
  const double moved[] = {2.3, 60, 3, 3};
  ASSERT_TRUE(hinter.HintFill({kBox, moved}, {}, true));
  EXPECT_EQ(hinter.Box().x1, 2);
  hinter.PopOffset();
  hinter.Reset();
  hinter.HintFill({kBox, second}, {}, true);
  EXPECT_NE(hinter.Box().x1, 5);
}

TEST(PathHinter, WhatEnclosesNothingBecomesALine) {
  PathHinter hinter;
  const double flat[] = {5, 5, 6, 0}, box[] = {5, 5, 6, 2};
  hinter.HintFill({kBox, flat}, {2, 0, 0, 2}, true);
  const PathView line = hinter.CollapsedLines();
  ASSERT_EQ(line.codes.size(), 2u);
  // The length is 6 and not 12, as the lines are in the units of the path, before the matrix.
  EXPECT_EQ(std::abs(line.numbers[0] - line.numbers[2]), 6);
  hinter.HintFill({kBox, box}, {}, true);
  EXPECT_TRUE(hinter.CollapsedLines().codes.empty());
}

}  // namespace
}  // namespace qox::PDF
