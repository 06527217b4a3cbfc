/*
 * Checks where floating boxes stand and how lines, tables, columns and pages make room for them.
 * Each test builds a small document, makes its pages and compares what the reader found: left ends
 * of lines, baselines, rectangles of images and the text of pages. Images of a fixed size serve as
 * content of many boxes, so that the expected places can be worked out by hand. Tests that make
 * pages more than once empty the reader in between.
 */
#include <algorithm>

#include "layout/elements/boxes/FloatingBox.h"
#include "layout/elements/insets/Insets.h"
#include "layout/elements/insets/Note.h"
#include "layout/elements/tables/Table.h"
#include "layout/paginate/pages/test/PageReader.h"

namespace qox::Layout {
namespace {

// Lines are 260 high, a letter m is 400 wide at most, and 3200 are free.
class FloatPlacementTest : public PaginationTest {
protected:
  // The style comes from the base class, so that one must be set up first.
  void SetUp() override {
    PaginationTest::SetUp();
    style->Set<&ResolvedParagraph::height_rule>(LineHeightRule::exactly).Set<&ResolvedParagraph::fixed_height>(260);
  }
  // The box stands in front of the text in its paragraph and is returned, so that a test can
  // change it before the pages are made. Its size is that of the image, unless a width is set.
  FloatingBox& AddFloat(const std::string& text, Vec size) {
    Paragraph& paragraph = document.GetBody().Add<Paragraph>(style);
    FloatingBox& box = paragraph.Add<FloatingBox>();
    paragraph.Add<TextRun>(text, style);
    box.Add<Image>(nullptr, size);
    return box;
  }
  // Their left ends, on the first page
  std::vector<Unit> GetLines() {
    MakePages();
    std::vector<Unit> lefts;
    for (const auto& line : reader.lines) lefts.push_back(line.first);
    return lefts;
  }
};

// Beside the box 1300 are free, enough for one word of at most 1200. The lines at 0 and 260 meet
// the box, which ends at 500, and the third one at 520 is clear of it.
TEST_F(FloatPlacementTest, LinesFlowAround) {
  AddFloat("mmm mmm mmm", {1900, 500});
  EXPECT_EQ(GetLines(), (std::vector<Unit>{1900, 1900, 0}));
  EXPECT_EQ(reader.rects, (std::vector<Area>{{0, 0, 1900, 500}}));
}

TEST_F(FloatPlacementTest, LinesFollowAnOutline) {
  FloatingBox& box = AddFloat("mmm mmm mmm", {1880, 520});
  box.outline = {{0, 0}, {1880, 0}, {0, 520}};  // half as wide where the second line begins
  // The distance of 10 on the right is added to the outline: 1880 becomes 1890 for the first line,
  // and the 940 that are left at 260 become 950 for the second.
  box.distance = {{0, 0, 10, 0}};
  EXPECT_EQ(GetLines(), (std::vector<Unit>{1890, 950, 0}));
}

TEST_F(FloatPlacementTest, BreaksGoBelowWhatStandsOnTheirSide) {
  const std::pair<bool, bool> sides[] = {{true, false}, {false, true}};
  for (const auto& [left, right] : sides) {
    ContentNode& paragraph = *AddFloat("m", {1900, 1000}).Parent();
    // The box stands on the left, so only a break that clears the left side takes the next line
    // below it, back to 0. The other one goes on at 1900.
    paragraph.Add<LineBreak>(left, right);
    paragraph.Add<TextRun>("m", style);
    EXPECT_EQ(GetLines(), (std::vector<Unit>{1900, left ? 0 : 1900}));
    document.GetBody().Take(paragraph);
    reader = {};
  }
}

TEST_F(FloatPlacementTest, TablesStandBesideOrBelow) {
  AddFloat("", {1900, 500});
  Table& table = document.GetBody().Add<Table>();
  table.Add<TableRow>().Add<TableCell>().Add<Paragraph>(style).Add<TextRun>("m", style);
  // The box leaves 1300 free. The narrow table fits beside it and begins at 1900, the wide one
  // doesn't and begins at 0 below it.
  for (const double width : {20., 60.}) {
    table.widths = {{ColumnWidth::fixed, width}};
    EXPECT_EQ(GetLines(), std::vector<Unit>{width > 32.5 ? 0 : 1900});
    reader = {};
  }
}

TEST_F(FloatPlacementTest, LowerRowsOfTablesMeetNothing) {
  AddFloat("", {1900, 300}).down.offset = 500;
  Table& table = document.GetBody().Add<Table>();
  table.widths = {{ColumnWidth::fixed, 60}};
  for (int row = 0; row < 3; ++row)
    table.Add<TableRow>().Add<TableCell>().Add<Paragraph>(style).Add<TextRun>("m", style);
  MakePages();
  // The box takes 500 to 800, and the table is too wide to stand beside it, so its first row
  // begins at 800. The baseline of the third row is two rows of 260 and another 208 further down.
  EXPECT_EQ(reader.last_line, 400 + 500 + 300 + 2 * 260 + 208);
}

TEST_F(FloatPlacementTest, EvenPagesAreMirrored) {
  FloatingBox& box = AddFloat("m", {1900, 500});
  box.across.alignment = Alignment::end;
  box.across.is_mirrored = true;
  for (const int32_t number : {1, 2}) {
    document.GetBody().first_number = number;
    // On page 1 the box stands at the right end, and the text begins at 0. On page 2 the alignment
    // is turned to the left, and the text begins at 1900.
    EXPECT_EQ(GetLines(), std::vector<Unit>{number == 1 ? 0 : 1900});
    reader = {};
  }
}

TEST_F(FloatPlacementTest, CellsHoldWhatFloatsInThem) {
  Table& table = document.GetBody().Add<Table>();
  for (int row = 0; row < 2; ++row)
    table.Add<TableRow>().Add<TableCell>().Add<Paragraph>(style).Add<TextRun>("m", style);
  // Goes down from the table through its first row and cell to the paragraph. The box is added
  // behind the text there, yet the line must make room for it.
  auto& box = AsNode(AsNode(AsNode(table.First())->First())->First())->Add<FloatingBox>();
  box.stays_in_cell = true;
  box.Add<Image>(nullptr, Vec{1900, 1000});
  EXPECT_EQ(GetLines(), (std::vector<Unit>{1900, 0}));
  // The first row grows from 260 to the 1000 of the box, so that the box doesn't reach into the
  // second row.
  EXPECT_EQ(reader.baselines.at(1) - reader.baselines.at(0), 1000);

  reader = {};
  box.width = 3200;  // leaves no room beside it, only above
  box.down.offset = 700;
  EXPECT_EQ(GetLines(), (std::vector<Unit>{0, 0}));
  // The line fits above the box, and the row ends where the box does, at 700 + 1000.
  EXPECT_EQ(reader.baselines.at(1) - reader.baselines.at(0), 1700);
}

TEST_F(FloatPlacementTest, HigherOnesLieAbove) {
  // Each box has a width of its own, by which it is recognized in the order of drawing.
  const std::pair<Unit, int32_t> boxes[] = {{1, 7}, {2, 5}, {3, 7}, {4, 6}};
  for (const auto& [width, level] : boxes) {
    FloatingBox& box = AddFloat("", {width, 1});
    box.wrap = Wrap::none;
    box.level = level;
  }
  MakePages();
  std::vector<Unit> widths;
  for (const Area& rect : reader.rects) widths.push_back(rect.width);
  // Lower levels are drawn first, 5 and then 6. The two boxes of level 7 keep the order of the
  // document.
  EXPECT_EQ(widths, (std::vector<Unit>{2, 4, 1, 3}));
}

TEST_F(FloatPlacementTest, ThoseInTextThatHasMovedHaveTheirOwnLevels) {
  for (const bool is_text : {true, false}) {
    FloatingBox& outer = AddFloat("", {1, 1});
    outer.is_text = is_text;
    for (const Unit width : {3, 2}) {
      auto& box = outer.Add<Paragraph>(style).Add<FloatingBox>();
      box.level = width;
      box.Add<Image>(nullptr, Vec{width, 1});
    }
  }
  MakePages();
  std::vector<Unit> widths;
  for (const Area& rect : reader.rects) widths.push_back(rect.width);
  // Boxes inside a text box get layers of their own, those inside the other box stay on its layer.
  // So the first outer box comes alone with 1, the second one with 1, 3, 2 in the order of the
  // document, and then the layers of levels 2 and 3 follow.
  EXPECT_EQ(widths, (std::vector<Unit>{1, 1, 3, 2, 2, 3}));
}

TEST_F(FloatPlacementTest, BoxesWithBreaksStandWhereTheyShould) {
  auto& paragraph = document.GetBody().Add<Paragraph>(style);
  auto& box = paragraph.Add<FloatingBox>();
  paragraph.Add<TextRun>("t", style);
  box.width = 3200;
  box.Add<Paragraph>(style).Add<TextRun>("a\fb", style);
  MakePages();
  ASSERT_EQ(reader.baselines.size(), 2u);
  // The first baseline is that of the text and the second that of the box. Only the line in front
  // of the break counts for the height of the box, which is 260.
  EXPECT_EQ(reader.baselines[0] - reader.baselines[1], 260) << "the text is below the box";
}

// Twelve rows have room on a page.
TEST_F(FloatPlacementTest, TablesTooHighForAPageStandInTheText) {
  // Five rows are 1300 high and float, so the text t is read before them. Fourteen rows are 3640
  // high, more than a page has, so they stand in front of t and go on on the second page.
  const std::pair<int, std::vector<std::string>> cases[] = {
      {5, {"\nt\na\na\na\na\na"}}, {14, {std::string("\na\na\na\na\na\na\na\na\na\na\na\na"), "\na\na\nt"}}};
  for (const auto& [rows, pages] : cases) {
    auto& paragraph = document.GetBody().Add<Paragraph>(style);
    auto& box = paragraph.Add<FloatingBox>();
    paragraph.Add<TextRun>("t", style);
    box.is_text = true;
    box.width = 1000;
    box.across.alignment = Alignment::middle;
    // An offset of 600 or more keeps the table from being taken for one that leaves no lines
    // beside it, so that only its height decides.
    box.down.offset = 700;
    Table& table = box.Add<Table>();
    for (int row = 0; row < rows; ++row)
      table.Add<TableRow>().Add<TableCell>().Add<Paragraph>(style).Add<TextRun>("a", style);
    EXPECT_EQ(MakePages(), pages);
    // The middle of 3200 for a width of 1000. The second line is one of a row in both cases.
    EXPECT_EQ(reader.lines[1].first, 1100) << "of a row";
    document.GetBody().Take(paragraph);
    reader = {};
  }
}

TEST_F(FloatPlacementTest, TablesAndTextOfSeveralColumnsStandApart) {
  document.GetBody().columns = {.count = 2, .gap = 200};
  const struct {
    int rows;
    Unit width, left, top;  // and where the second column begins
  } cases[] = {{14, 1000, 1700, 0}, {2, 3200, 1700, 520}};
  // Each column is 1500 wide, and the second begins at 1700. The long table stays in its column
  // and goes on at the top of the next one. The short one floats across both columns, so the text
  // of the second begins below its two rows, at 520.
  for (const auto& [rows, width, left, top] : cases) {
    auto& paragraph = document.GetBody().Add<Paragraph>(style);
    auto& box = paragraph.Add<FloatingBox>();
    paragraph.Add<TextRun>("t\nt\nt\nt\nt\nt\nt\nt\nt\nt\nt\nt", style);
    box.is_text = true;
    box.width = width;
    box.across.from = FloatPlace::From::margins;
    Table& table = box.Add<Table>();
    for (int row = 0; row < rows; ++row)
      table.Add<TableRow>().Add<TableCell>().Add<Paragraph>(style).Add<TextRun>("a", style);
    MakePages();
    const auto second = std::ranges::find(reader.lines, left, &std::pair<Unit, Unit>::first);
    ASSERT_NE(second, reader.lines.end());
    EXPECT_EQ(reader.baselines[static_cast<size_t>(second - reader.lines.begin())], top + 208);
    document.GetBody().Take(paragraph);
    reader = {};
  }
}

TEST_F(FloatPlacementTest, FramesTooHighForAPageGoOnOnTheNextOne) {
  auto& paragraph = document.GetBody().Add<Paragraph>(style);
  auto& box = paragraph.Add<FloatingBox>();
  paragraph.Add<TextRun>("t", style);
  box.is_text = true;
  box.width = 1000;
  box.across.offset = 500;
  box.Add<Paragraph>(style).Add<TextRun>("a\na\na\na\na\na\na", style);
  box.Add<Paragraph>(style).Add<TextRun>("b\nb\nb\nb\nb\nb\nb", style);
  // The fourteen lines of both paragraphs don't fit on a page of twelve, so the whole content of
  // the box stands in the text: seven and five lines first, then the other two in front of t.
  EXPECT_EQ(MakePages(), (std::vector<std::string>{"\na\na\na\na\na\na\na\nb\nb\nb\nb\nb", "\nb\nb\nt"}));
  EXPECT_EQ(reader.lines.front().first, 500);
}

TEST_F(FloatPlacementTest, HeadingsStayWithTablesThatStandInTheText) {
  // Eleven lines leave room for one more, which the heading would fill if it didn't have to stay
  // with what follows.
  document.GetBody().Add<Paragraph>(style).Add<TextRun>("x\nx\nx\nx\nx\nx\nx\nx\nx\nx\nx", style);
  auto heading = std::make_shared<Style>(*style);
  heading->Set<&ResolvedParagraph::keeps_with_next>(true);
  document.GetBody().Add<Paragraph>(heading).Add<TextRun>("h", style);
  auto& paragraph = document.GetBody().Add<Paragraph>(style);
  auto& box = paragraph.Add<FloatingBox>();
  box.is_text = true;
  // This is more than the 320 that remain of 3200 when 2880 are kept for text, and the box has no
  // offset, so the table stands in the text between h and t.
  box.width = 1000;
  box.Add<Table>().Add<TableRow>().Add<TableCell>().Add<Paragraph>(style).Add<TextRun>("a", style);
  paragraph.Add<TextRun>("t", style);
  EXPECT_EQ(MakePages().back(), "\nh\na\nt");
}

// Notes leave less room on the first page than the table finds on the second.
TEST_F(FloatPlacementTest, TablesNeverComeTwice) {
  Paragraph& noted = document.GetBody().Add<Paragraph>(style);
  noted.Add<Note>(style).Add<Paragraph>(style).Add<TextRun>("n\nn\nn\nn\nn", style);
  auto& paragraph = document.GetBody().Add<Paragraph>(style);
  auto& box = paragraph.Add<FloatingBox>();
  box.is_text = true;
  box.width = 1000;
  // With this offset only the height of the table decides whether it floats. Its ten rows are 2600
  // high and are measured as if there were no notes, so it does, and that answer is kept when the
  // paragraph moves on.
  box.down.offset = 700;
  Table& table = box.Add<Table>();
  for (int row = 0; row < 10; ++row)
    table.Add<TableRow>().Add<TableCell>().Add<Paragraph>(style).Add<TextRun>("a", style);
  paragraph.Add<TextRun>("t", style);
  std::string text;
  // The rows of all pages are counted together, as it doesn't matter here which page has the
  // table.
  for (const std::string& page : MakePages()) text += page;
  EXPECT_EQ(std::ranges::count(text, 'a'), 10) << text;
}

TEST_F(FloatPlacementTest, TextStandsOnBothSides) {
  FloatingBox& box = AddFloat("mm mm mm", {1000, 200});
  box.across.alignment = Alignment::middle;
  box.distance = {{50, 0, 50, 0}};
  MakePages();
  // The box with its distance takes 1050 to 2150, which leaves 1050 on each side, room for one
  // word but not for two. It is only 200 high, so the second line is free.
  EXPECT_EQ(reader.pages[0], "\nmm mm \nmm") << "two lines beside each other";
  EXPECT_EQ(reader.rects[0].x, 1100);

  reader = {};
  box.has_one_side = true;
  // A new value for the whole place also drops the alignment to the middle. The area is now 1150
  // to 2250, with 1150 free on the left and 950 on the right.
  box.across = {.offset = 1200};
  EXPECT_EQ(GetLines(), (std::vector<Unit>{0, 0})) << "the left one, unless there is more room on the right";
  reader = {};
  box.across.offset = 900;
  // The area is 850 to 1950, so the right side has more room, and the first line begins where the
  // area ends.
  EXPECT_EQ(GetLines(), (std::vector<Unit>{1950, 0}));
}

TEST_F(FloatPlacementTest, ObjectsWithoutRoomBesideItGoBelow) {
  AddFloat("", {1000, 500});
  // Only 2200 are free beside the box, too few for this image.
  document.GetBody().Add<Paragraph>(style).Add<Image>(nullptr, Vec{3000, 100});
  MakePages();
  EXPECT_GE(reader.rects.front().y, 500);
}

TEST_F(FloatPlacementTest, TextStandsAboveAndBelow) {
  FloatingBox& box = AddFloat("a", {100, 500});
  box.wrap = Wrap::above_and_below;
  MakePages();
  // Though the box is only 100 wide, no text stands beside it, and the line begins at 500.
  EXPECT_EQ(reader.last_line, 400 + 500 + 208);
}

TEST_F(FloatPlacementTest, EarlierTextMakesRoom) {
  Add("a");
  Add("b");
  FloatingBox& box = AddFloat("c", {2000, 300});
  box.down = {FloatPlace::From::margins, Alignment::begin};
  // The box belongs to the third paragraph but stands at the top, where a and b are already. Both
  // must move beside it, as the line of b begins at 260, above the end of the box at 300.
  EXPECT_EQ(GetLines(), (std::vector<Unit>{2000, 2000, 0}));
  EXPECT_EQ(reader.rects, (std::vector<Area>{{0, 0, 2000, 300}}));
}

TEST_F(FloatPlacementTest, ObjectsStayBesideTextThatMakesRoom) {
  Add("a");
  AddFloat("b", {3200, 600}).down = {FloatPlace::From::margins, Alignment::begin};
  Add("c");
  AddFloat("d", {300, 300});
  MakePages();
  // The lines a, b and c begin below the first box, at 600, and the second box must have moved
  // down with its own paragraph.
  EXPECT_EQ(reader.rects, (std::vector<Area>{{0, 0, 3200, 600}, {0, 600 + 3 * 260, 300, 300}}));
}

TEST_F(FloatPlacementTest, EarlierColumnsMakeRoom) {
  document.GetBody().columns.count = 2;
  // Twelve of these lines fill the first column, so the paragraph with the box stands in the
  // second one, while its box covers the top of the first.
  for (int i = 0; i < 14; ++i) Add("a");
  FloatingBox& box = AddFloat("b", {1400, 600});
  box.across.from = box.down.from = FloatPlace::From::margins;
  MakePages();
  EXPECT_EQ(reader.baselines[0], 600 + 208);
  EXPECT_EQ(reader.rects, (std::vector<Area>{{0, 0, 1400, 600}}));
}

TEST_F(FloatPlacementTest, CoveredColumnsStayEmpty) {
  document.GetBody().columns.count = 2;
  FloatingBox& box = AddFloat("a", {1700, 3200});
  // The box takes 1500 to 3200 over the height of the page, and with it the whole second column.
  // So the lines that don't fit in the first column go to the next page.
  box.across = {FloatPlace::From::margins, Alignment::end};
  box.down.from = FloatPlace::From::margins;
  for (int i = 0; i < 13; ++i) Add("a");
  EXPECT_EQ(MakePages(), (std::vector<std::string>{"\na\na\na\na\na\na\na\na\na\na\na\na", "\na\na"}));

  // Only the paragraph with the box remains. The next section asks for a new column, finds it
  // covered and begins on the second page.
  for (int i = 0; i < 13; ++i) document.GetBody().Take(*document.GetBody().Last());
  Section& next = document.Add<Section>(document.GetBody().page);
  next.columns.count = 2;
  next.start = Section::Start::column;
  Add("b");
  reader = {};
  EXPECT_EQ(MakePages(), (std::vector<std::string>{"\na", "b"})) << "a section that would begin there";
}

TEST_F(FloatPlacementTest, TextGoesOnBehindACoveredColumn) {
  document.GetBody().columns.count = 3;
  FloatingBox& box = AddFloat("a", {1100, 3200});
  // The box takes 1050 to 2150 and covers the middle column. The two lines that don't fit in the
  // first one go to the third, still on the same page.
  box.across = {FloatPlace::From::margins, Alignment::middle};
  box.down.from = FloatPlace::From::margins;
  for (int i = 0; i < 13; ++i) Add("a");
  EXPECT_EQ(MakePages().size(), 1u);
  EXPECT_GT(reader.lines.back().first, 2100);
}

TEST_F(FloatPlacementTest, TextMovesOnWithWhatWouldPushItOff) {
  // The next paragraph would have the twelfth line, but its box at the top would push all lines
  // down by 600 and the paragraph off the page. So it takes its box along to the second page.
  for (int i = 0; i < 11; ++i) Add("a");
  FloatingBox& box = AddFloat("b", {3200, 600});
  box.down = {FloatPlace::From::margins, Alignment::begin};
  MakePages();
  ASSERT_EQ(reader.pages.size(), 2u);
  EXPECT_EQ(reader.pages[1], "\nb");
  EXPECT_EQ(reader.baselines[0], 208) << "there is no gap on the first page";
  EXPECT_EQ(reader.last_line, 400 + 600 + 208);
}

TEST_F(FloatPlacementTest, WhatFillsThePageHidesNothing) {
  AddFloat("a", {3200, 9000});
  // The box is higher and as wide as the page allows, yet the text must still come, and without a
  // further page.
  EXPECT_EQ(MakePages(), (std::vector<std::string>{"\na"}));
}

TEST_F(FloatPlacementTest, WordsTooLongForTheGapStayOnThePage) {
  AddFloat("mmmmm", {2000, 9000});
  // The word may be 2000 wide, and 1200 are free beside a box that no line on the page can get
  // below.
  EXPECT_EQ(MakePages(), (std::vector<std::string>{"\nmmmmm"}));
}

TEST_F(FloatPlacementTest, OneInAnotherMovesAlong) {
  FloatingBox& outer = AddFloat("a", {500, 100});
  outer.across.offset = 300;
  FloatingBox& inner = outer.Add<Paragraph>(style).Add<FloatingBox>();
  inner.across.offset = 40;
  inner.down.offset = 30;
  inner.Add<Image>(nullptr, Vec{10, 20});
  MakePages();
  // The paragraph of the inner box begins below the image, at 100. From there the offsets lead to
  // 300 + 40 and 100 + 30.
  EXPECT_EQ(reader.rects, (std::vector<Area>{{300, 0, 500, 100}, {340, 130, 10, 20}}));
}

TEST_F(FloatPlacementTest, ManyInEachOtherComeToAnEnd) {
  ContentNode* node = &document.GetBody();
  // Each box is measured before it is drawn, which would double the work with each of the 40
  // levels if deeper ones were measured, too.
  for (int i = 0; i < 40; ++i) node = &node->Add<Paragraph>(style).Add<FloatingBox>();
  node->Add<Image>(nullptr, Vec{10, 20});
  MakePages();
  // What was drawn only for measuring must be gone, so that the image appears once.
  EXPECT_EQ(reader.rects.size(), 1u);
}

}  // namespace
}  // namespace qox::Layout
