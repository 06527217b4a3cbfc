/*
 * Lays out small documents with boxes and compares the rectangles, clips, lines and page texts
 * that a reader finds. The fixture sets lines to exactly 260 and gives its boxes a background, so
 * the expected numbers follow from counting lines, and a filled box shows up as a rectangle.
 */
#include "layout/elements/boxes/Box.h"
#include "layout/elements/insets/Note.h"
#include "layout/paginate/pages/test/PageReader.h"

namespace qox::Layout {
namespace {

class BoxPlacementTest : public PaginationTest {
protected:
  void SetUp() override {
    PaginationTest::SetUp();
    style->Set<&ResolvedParagraph::height_rule>(LineHeightRule::exactly).Set<&ResolvedParagraph::fixed_height>(260);
  }
  Box& AddBox(const std::string& text) {
    Box& box = document.GetBody().Add<Box>();
    box.Add<Paragraph>(style).Add<TextRun>(text, style);
    box.background = 0xFFFFFF00;
    return box;
  }
};

// The box ends at 100 + 1000 = 1100. Its line stands at the lower end, 40 of padding above that,
// and the baseline is 52 above the bottom of the line.
TEST_F(BoxPlacementTest, ContentStandsInside) {
  Box& box = AddBox("x");
  box.width = box.height = 1000;
  box.padding = {{10, 20, 30, 40}};
  box.border[Direction::left] = {40, 0, 0xFF000000};
  box.before = 100;
  box.across = Alignment::end;
  box.down = Alignment::end;
  MakePages();
  EXPECT_EQ(reader.rects, (std::vector<Area>{{2200, 100, 1000, 1000}, {2160, 100, 40, 1000}}));
  EXPECT_EQ(reader.lines[0].first, 2210);
  EXPECT_EQ(reader.last_line, 400 + 1100 - 40 - 52);
}

// Both boxes have room for their one line: is_cut clips nevertheless, is_hidden only when the
// content is too high.
TEST_F(BoxPlacementTest, CellsOfSheetsAreCutOnAllSides) {
  for (const Excess excess : {Excess::is_hidden, Excess::is_cut}) {
    Box& box = AddBox("x");
    box.width = box.height = 1000;
    box.excess = excess;
  }
  MakePages();
  EXPECT_EQ(reader.clips, (std::vector<Area>{{0, 0, 1000, 1000}}));  // the other one has room for its text
}

// Of the 14 lines, 12 fill the first page with 3120 and two go on with 520. The second box follows
// right below them.
TEST_F(BoxPlacementTest, LongOnesGoOn) {
  std::string text = "x";
  for (int i = 1; i < 14; ++i) text += "\nx";
  AddBox(text);
  AddBox("y\ny").keeps_together = true;
  MakePages();
  EXPECT_EQ(reader.pages.size(), 2u);
  EXPECT_EQ(reader.rects, (std::vector<Area>{{0, 0, 3200, 3120}, {0, 0, 3200, 520}, {0, 520, 3200, 520}}));
}

TEST_F(BoxPlacementTest, NotesTakeNoRoomInBoxes) {
  Paragraph& paragraph = document.GetBody().Add<Paragraph>(style);
  paragraph.Add<TextRun>("a", style);
  paragraph.Add<Note>(style).Add<Paragraph>(style).Add<TextRun>("n", style);
  Box& box = AddBox("x\ny");
  box.height = 520;
  box.excess = Excess::is_hidden;
  EXPECT_EQ(MakePages(), (std::vector<std::string>{"\na1\nx\ny\nn"}));
}

// Two lines fit into 520, so the third box holds only "e" and the fourth stays empty.
TEST_F(BoxPlacementTest, LinkedOnesShareAText) {
  for (uint32_t part = 0; part < 4; ++part) {
    Box& box = part == 0 ? AddBox("a\nb\nc\nd\ne") : document.GetBody().Add<Box>();
    box.height = 520;
    box.excess = Excess::is_hidden;
    box.link = {7, part};
  }
  EXPECT_EQ(MakePages(), (std::vector<std::string>{"\na\nb\nc\nd\ne"}));
  EXPECT_EQ(reader.last_line, 400 + 2 * 520 + 208);
}

// The box with "e" comes first, so the parts before it must be measured without leaving their
// lines on the page.
TEST_F(BoxPlacementTest, BoxesMayStandInFrontOfTheirText) {
  for (const uint32_t part : {2u, 0u, 1u}) {
    Box& box = part == 0 ? AddBox("a\nb\nc\nd\ne") : document.GetBody().Add<Box>();
    box.height = 520;
    box.excess = Excess::is_hidden;
    box.link = {7, part};
  }
  EXPECT_EQ(MakePages(), (std::vector<std::string>{"\ne\na\nb\nc\nd"}));
}

// Paragraphs "a" and "b" share one line on top. "c" has another indent and gets its own, below two
// paragraphs of 260 + 100 each.
TEST_F(BoxPlacementTest, NeighboursShareAFrame) {
  BoxBorder border;
  border[Direction::up] = {40, 0, 0xFF000000};
  style->Set<&ResolvedParagraph::border>(border);
  style->Set<&ResolvedParagraph::after>(100);
  Add("a");
  Add("b");
  const auto other = std::make_shared<Style>(*style);
  other->Set<&ResolvedParagraph::start_indent>(10);
  document.GetBody().Add<Paragraph>(other).Add<TextRun>("c", other);
  document.made_for = DocumentKind::text;
  MakePages();
  EXPECT_EQ(reader.rects, (std::vector<Area>{{0, 0, 3200, 40}, {10, 40 + 2 * 360, 3190, 40}}));
  document.made_for = DocumentKind::plain;
  reader = {};
  MakePages();
  EXPECT_EQ(reader.rects.size(), 3u) << "lines above and below are no frame elsewhere";
}

}  // namespace
}  // namespace qox::Layout
