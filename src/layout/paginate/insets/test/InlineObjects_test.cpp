/*
 * Lays out a line with a box between two letters and checks the order of the text and where the
 * baselines lie.
 */
#include "layout/elements/boxes/Box.h"
#include "layout/elements/insets/Insets.h"
#include "layout/paginate/pages/test/PageReader.h"

namespace qox::Layout {
namespace {

class InlineObjectsTest : public PaginationTest {};

TEST_F(InlineObjectsTest, BoxesStandInLinesAsHighAsTheirText) {
  style->Set<&ResolvedParagraph::height_rule>(LineHeightRule::at_least).Set<&ResolvedParagraph::fixed_height>(1000);
  auto& paragraph = document.GetBody().Add<Paragraph>(style);
  paragraph.Add<TextRun>("a", style);
  auto& box = paragraph.Add<Box>();
  box.width = 900;
  for (const char* text : {"b", "c", "d"}) box.Add<Paragraph>(style).Add<TextRun>(text, style);
  paragraph.Add<TextRun>("e", style);
  MakePages();
  EXPECT_EQ(reader.pages[0], "\na\nb\nc\nd\ne");
  ASSERT_EQ(reader.baselines.size(), 5u);
  // Baselines come as drawn, a, b, c, d, e: the box has three lines of 1000, so the line around it
  // has its baseline at 3000.
  EXPECT_EQ(reader.baselines[0], 3000);
  EXPECT_EQ(reader.baselines[4], 3000);
  EXPECT_EQ(reader.baselines[3] - reader.baselines[1], 2000);
}

}  // namespace
}  // namespace qox::Layout
