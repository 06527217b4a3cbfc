/*
 * Feeds a HeightMeter with text, and in one case with a picture, and checks the line height it
 * finds on a grid of 500.
 */
#include "layout/paginate/lines/LineHeight.h"

#include <gtest/gtest.h>

namespace qox::Layout {
namespace {

TEST(LineHeightTest, LinesOnAGridTakeWholeSteps) {
  // Ascents of 400, 600 and 1600 take 1, 2 and 4 steps. Only half of the text's own steps comes
  // below, so the picture leaves 250 there, not 1000.
  const struct {
    Unit font, picture, height, below;
  } cases[] = {{400, 0, 500, 250}, {600, 0, 1000, 500}, {400, 1600, 2000, 250}};
  for (const auto& one : cases) {
    ResolvedParagraph paragraph;
    paragraph.line_grid = 500;
    paragraph.line_height = 1.5;
    ResolvedFormat format;
    format.size = one.font;
    HeightMeter meter(paragraph, DocumentKind::text);
    meter.AddText({.line_ascent = one.font, .line_descent = 0}, format);
    if (one.picture) meter.AddObject({.ascent = one.picture});
    const LineHeight height = meter.GetHeight();
    EXPECT_EQ(height.ascent + height.descent, one.height) << one.font;
    EXPECT_EQ(height.below, one.below) << "what a line and a half adds to text, not to a picture";
  }
}

}  // namespace
}  // namespace qox::Layout
