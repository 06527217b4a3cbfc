/*
 * Lays out small tables and checks where their cells, lines and letters end up on the pages. A
 * test builds its table in document, with the helpers of the fixture or by hand, lets MakePages
 * lay it out and then looks at what reader has collected. Where page breaks matter, MakeLetters
 * gives one string of letters for each page. Tests that lay out twice first empty what they look
 * at again in reader, so that the first pass doesn't count in the second. Column widths are given
 * in points, places on the page in units, of which 40 make a point.
 */
#include "layout/elements/insets/Insets.h"
#include "layout/elements/insets/Note.h"
#include "layout/elements/tables/CellMerging.h"
#include "layout/paginate/pages/test/PageReader.h"

namespace qox::Layout {
namespace {

class TablePlacementTest : public PaginationTest {
protected:
  void SetUp() override {
    PaginationTest::SetUp();
    // Lines of this style are exactly 260 units high and a page holds twelve of them. The page
    // breaks expected below rest on that.
    style->Set<&ResolvedParagraph::height_rule>(LineHeightRule::exactly).Set<&ResolvedParagraph::fixed_height>(260);
  }
  TableCell& AddCell(TableRow& row, const std::string& text) {
    TableCell& cell = row.Add<TableCell>();
    cell.Add<Paragraph>(style).Add<TextRun>(text, style);
    return cell;
  }
  // Letters run along the rows and then down, so that 2 by 2 cells read ab, cd. Each table begins
  // with a again; one of 0 by 0 is for tests that add their own rows.
  Table& AddTable(uint32_t rows, uint32_t columns) {
    Table& table = document.GetBody().Add<Table>();
    char letter = 'a';
    for (uint32_t row = 0; row < rows; ++row) {
      TableRow& added = table.Add<TableRow>();
      for (uint32_t column = 0; column < columns; ++column) AddCell(added, std::string(1, letter++));
    }
    return table;
  }
  std::vector<std::string> MakeLetters() {
    std::vector<std::string> pages = MakePages();
    // Without line breaks, a page's string shows which rows and how many lines of a cell it got.
    for (std::string& page : pages) std::erase(page, '\n');
    return pages;
  }
};

using Pages = std::vector<std::string>;

std::string Repeat(const std::string& line, int count) {
  std::string text = line;
  for (int i = 1; i < count; ++i) text += '\n' + line;
  return text;
}

TEST_F(TablePlacementTest, ColumnsShareTheRoomThatNobodyAskedFor) {
  Table& table = AddTable(1, 3);
  // 20 points are 800 units, which leaves 2400 of the page's 3200, or 1200 for each of the two
  // other columns. Lines are centred on the edges of columns, hence the 20 less below, and the
  // upper one is longer than the table by its own width.
  table.widths = {{ColumnWidth::fixed, 20}};
  table.border[Direction::up] = {40, 0, 0xFF000000};
  table.between_columns = {40, 0, 0xFF000000};
  MakePages();
  ASSERT_EQ(reader.rects.size(), 3u);
  EXPECT_EQ(reader.rects[0].width, 3200 + 40);
  EXPECT_EQ(reader.rects[1].x, 800 - 20);
  EXPECT_EQ(reader.rects[2].x, 800 + 1200 - 20);
}

TEST_F(TablePlacementTest, LinesCrossCells) {
  Table& table = AddTable(2, 1);
  table.widths = {{ColumnWidth::fixed, 20}};
  // FindSlot takes the column first, so this is the lower cell.
  table.FindSlot(0, 1)->cell->rising = Border{40, 0, 0xFF000000};
  MakePages();
  ASSERT_EQ(reader.shapes.size(), 1u);
  // The line goes up to the right through a cell of 800 by 260; upwards is negative.
  EXPECT_EQ(reader.shapes[0]->points.back(), (Vec{800, -260}));
}

TEST_F(TablePlacementTest, NeighboursShareTheLineThatWeighsMore) {
  Table& table = AddTable(1, 2);
  table.FindSlot(0, 0)->cell->border.Own()[Direction::right] = {100, 0, 0xFF000000};
  // The double line wins although the plain one is wider. The plain one would give a single
  // rectangle.
  table.FindSlot(1, 0)->cell->border.Own()[Direction::left] = {40, 0, 0xFF000000, LineKind::thin_thick};
  MakePages();
  ASSERT_EQ(reader.rects.size(), 2u) << "a thin line and a thick one";
  EXPECT_EQ(reader.rects[1].width, 40);
}

TEST_F(TablePlacementTest, CellsMayStandApart) {
  Table& table = AddTable(2, 2);
  table.widths = {{ColumnWidth::fixed, 20}, {ColumnWidth::fixed, 20}};
  table.cell_spacing = 100;
  for (uint32_t row : {0, 1})
    for (uint32_t column : {0, 1}) table.FindSlot(column, row)->cell->background = 0xFFFF0000;
  MakePages();
  // The spacing also stands before the first cell: 100 + 800 + 100 = 1000 across, 100 + 260 + 100
  // = 460 down.
  EXPECT_EQ(
      reader.rects,
      (std::vector<Area>{{100, 100, 800, 260}, {1000, 100, 800, 260}, {100, 460, 800, 260}, {1000, 460, 800, 260}}));
  EXPECT_EQ(reader.lines[0].first, 100);
  reader = {};
  table.border[Direction::left] = table.between_rows = {40, 0, 0xFF000000};
  MakePages();
  // Four backgrounds, one line on the left of the table and two lines for each cell. Between the
  // rows lie the lower line of one cell, the gap and the upper line of the next, so 40 counts
  // twice.
  EXPECT_EQ(reader.rects.size(), 4 + 1 + 4 * 2u) << "each cell has its own lines";
  EXPECT_EQ(reader.baselines[1] - reader.baselines[0], 260 + 100 + 2 * 40) << "they take their whole widths";
}

TEST_F(TablePlacementTest, TheFirstColumnMayStandOnTheRight) {
  Table& table = AddTable(1, 2);
  table.widths = {{ColumnWidth::fixed, 20}, {ColumnWidth::fixed, 10}};
  table.right_to_left = true;
  As<TableCell>(AsNode(table.First())->First())->background = 0xFFFF0000;
  MakePages();
  ASSERT_EQ(reader.rects.size(), 1u);
  // The table is 1200 wide and stands at the right edge. Its first cell takes the last 800 units
  // there.
  EXPECT_EQ(reader.rects[0].x, 3200 - 800);
  EXPECT_EQ(reader.lines[0].first, 3200 - 800);
}

TEST_F(TablePlacementTest, ColumnsFitTheirContent) {
  Table& table = AddTable(0, 0);
  table.fits_content = true;
  table.between_columns = {40, 0, 0xFF000000};
  TableRow& row = table.Add<TableRow>();
  AddCell(row, "m");
  AddCell(row, "mmm mmm");
  AddCell(row, "");
  MakePages();
  ASSERT_EQ(reader.rects.size(), 2u);
  // There are no outer lines, so both rectangles stand between columns and their places tell the
  // widths. Seven characters against one make the second column more than four times as wide.
  const Unit first = reader.rects[0].x, second = reader.rects[1].x - first;
  EXPECT_GT(first, 300);
  EXPECT_GT(second, 4 * first);
  EXPECT_LT(first + second, 3200);
  EXPECT_EQ(reader.pages[0].find("mmm\nmmm"), std::string::npos);
}

// A cell that reaches over all of them is as wide as they are.
TEST_F(TablePlacementTest, WideCellsLeaveColumnsAsTheyAre) {
  Table& table = AddTable(0, 0);
  table.fits_content = true;
  table.widths = {{ColumnWidth::fixed, 20}, {ColumnWidth::fixed, 60}};
  table.between_columns = {40, 0, 0xFF000000};
  TableRow& row = table.Add<TableRow>();
  AddCell(row, "m");
  AddCell(row, "");
  TableCell& wide = AddCell(table.Add<TableRow>(), "");
  wide.SetSpans(2, 1);
  // The image fits into the 800 + 2400 units that both columns have together, so neither has to
  // grow. If it counted for one column alone, the line near 800 would move.
  wide.Add<Paragraph>(style).Add<Image>(nullptr, Vec{3150, 100});
  MakePages();
  EXPECT_NEAR(reader.rects.at(0).x, 800, 60);
}

// The first column would cut its word. It takes the room that is left on the page, and then that of the others.
TEST_F(TablePlacementTest, WordsMakeGivenColumnsWider) {
  Table& table = document.GetBody().Add<Table>();
  table.fits_content = true;
  table.between_columns = table.border[Direction::up] = {40, 0, 0xFF000000};
  TableRow& row = table.Add<TableRow>();
  AddCell(row, "mmmm");
  AddCell(row, "m");
  const auto make = [&](double second) {
    table.widths = {{ColumnWidth::fixed, 5}, {ColumnWidth::fixed, second}};
    reader.rects.clear();
    reader.pages.clear();
    MakePages();
    EXPECT_TRUE(reader.pages[0].ends_with("mmmmm")) << "all on one line";
    // The first rectangle is the upper line, which is 40 longer than the table is wide.
    return reader.rects.at(0).width - 40;
  };
  const Unit grown = make(40);
  // 5 and 40 points are 1800 units, so the first column can grow into free room. 5 and 75 points
  // already fill the 3200, and the second column has to give way.
  EXPECT_GT(grown, 45 * 40);
  EXPECT_LE(grown, 3200);
  EXPECT_EQ(make(75), 3200);
}

TEST_F(TablePlacementTest, HeadersComeAgainOnEachPage) {
  Table& table = AddTable(16, 1);
  table.GetRow(0).is_header = true;
  // The header takes one of the twelve lines of the second page, before m to p.
  EXPECT_EQ(MakeLetters(), (Pages{"abcdefghijkl", "amnop"}));
}

TEST_F(TablePlacementTest, HeadersDontStandAlone) {
  Add("t");
  Table& table = AddTable(1, 1);
  table.GetRow(0).is_header = table.GetRow(0).keeps_with_next = true;
  TableRow& row = table.Add<TableRow>();
  row.keeps_together = true;
  AddCell(row, Repeat("x", 14));
  // Header and row need 15 lines, more than a page has, so the row is cut after all. It still
  // begins on a fresh page and not below t: 11 lines beside the header there, and 3 below its
  // repetition.
  EXPECT_EQ(MakeLetters(), (Pages{"t", "a" + std::string(11, 'x'), "axxx"}));
}

TEST_F(TablePlacementTest, LongCellsGoOnOnTheNextPage) {
  Table& table = AddTable(1, 1);
  TableRow& row = table.Add<TableRow>();
  AddCell(row, Repeat("x", 14));
  AddCell(row, Repeat("y", 2));
  AddCell(table.Add<TableRow>(), "z");
  EXPECT_EQ(MakeLetters(), (Pages{"a" + std::string(11, 'x') + "yy", "xxxz"}));

  reader.pages.clear();
  row.keeps_together = true;
  // Kept together, the row first moves to a page of its own and is cut only there, into 12 and 2
  // lines instead of 11 and 3.
  EXPECT_EQ(MakeLetters(), (Pages{"a", std::string(12, 'x') + "yy", "xxz"})) << "it is longer than any page";
}

TEST_F(TablePlacementTest, CellsReachOverRowsAndPages) {
  Table& table = AddTable(0, 0);
  TableRow& row = table.Add<TableRow>();
  AddCell(row, Repeat("x", 14)).SetSpans(1, 3);
  AddCell(row, "a");
  AddCell(table.Add<TableRow>(), "b");
  AddCell(table.Add<TableRow>(), "c");
  AddCell(table.Add<TableRow>(), "d");
  // The rows a, b and c stand beside the first twelve lines of x; d has to wait until the last two
  // are placed.
  EXPECT_EQ(MakeLetters(), (Pages{std::string(12, 'x') + "abc", "xxd"}));
}

TEST_F(TablePlacementTest, RowsStayWithTheNextOnes) {
  Table& table = AddTable(14, 1);
  for (const uint32_t row : {9, 10, 11}) table.GetRow(row).keeps_with_next = true;
  // Twelve rows would fit, but l must stay with m, k with l and j with k, so all of them move.
  EXPECT_EQ(MakeLetters(), (Pages{"abcdefghi", "jklmn"}));

  reader.pages.clear();
  for (uint32_t row = 0; row < 14; ++row) table.GetRow(row).keeps_with_next = true;
  EXPECT_EQ(MakeLetters(), (Pages{"abcdefghijkl", "mn"})) << "no page has room for all of them";

  reader.pages.clear();
  Table& other = AddTable(1, 1);
  other.GetRow(0).keeps_with_next = true;
  AddCell(other.Add<TableRow>(), Repeat("x", 12));
  // The rows m, n and a leave nine lines, so x is cut into 9 and 3. Its row needn't be kept
  // together, and a part of it is enough for a.
  EXPECT_EQ(MakeLetters(), (Pages{"abcdefghijkl", "mnaxxxxxxxxx", "xxx"})) << "with as much of the next row as fits";
}

TEST_F(TablePlacementTest, AKeptTableStaysWithTheTextBehindIt) {
  document.GetBody().Add<Paragraph>(style).Add<TextRun>(Repeat("x", 9), style);
  Table& table = AddTable(3, 1);
  document.GetBody().Add<Paragraph>(style).Add<TextRun>("y", style);
  EXPECT_EQ(MakeLetters(), (Pages{"xxxxxxxxxabc", "y"}));
  for (uint32_t row = 0; row < 3; ++row) table.GetRow(row).keeps_with_next = true;
  reader.pages.clear();
  // Nine lines and three rows just fill the page. Since c must now stay with y, the whole chain
  // goes over.
  EXPECT_EQ(MakeLetters(), (Pages{"xxxxxxxxx", "abcy"}));
}

TEST_F(TablePlacementTest, ContentStandsWhereItsCellWantsIt) {
  Table& table = AddTable(1, 1);
  table.GetRow(0).height = 1000;
  TableCell& cell = *table.FindSlot(0, 0)->cell;
  cell.background = 0xFFFFFF00;
  cell.across = cell.down = Alignment::end;
  MakePages();
  EXPECT_EQ(reader.rects, (std::vector<Area>{{0, 0, 3200, 1000}}));
  EXPECT_NEAR(reader.lines[0].second, 3200, 2);
  EXPECT_EQ(reader.last_line, 400 + 1000 - 52) << "a fifth of the line is below";
}

TEST_F(TablePlacementTest, TextWithoutAColourStandsOutFromItsCell) {
  Table& table = AddTable(1, 3);
  const auto red = std::make_shared<Style>(*style);
  red->Set<&ResolvedFormat::color>(0xFFFF0000);
  As<Paragraph>(table.FindSlot(2, 0)->cell->First())->Add<TextRun>("red", red);
  for (const uint32_t column : {1, 2}) table.FindSlot(column, 0)->cell->background = 0xFF000000;
  MakePages();
  // The letters a, b and c state no colour: a stays black on the bare page, b and c turn white.
  // The run that states red keeps it on the same black cell.
  EXPECT_EQ(reader.colors, (std::vector<uint32_t>{0xFF000000, 0xFFFFFFFF, 0xFFFFFFFF, 0xFFFF0000}));
}

TEST_F(TablePlacementTest, ExactRowsStayAsTheyAre) {
  Table& table = AddTable(0, 0);
  TableRow &first = table.Add<TableRow>(), &second = table.Add<TableRow>();
  for (TableRow* row : {&first, &second}) row->height = 300, row->is_exact = true;
  AddCell(first, Repeat("x", 11)).SetSpans(1, 2);
  AddCell(first, "a");
  AddCell(second, Repeat("y", 3));
  AddCell(table.Add<TableRow>(), "z");
  // Eleven lines of x and three of y are far higher than their rows, yet z stands right below two
  // rows of 300.
  EXPECT_EQ(MakeLetters(), (Pages{std::string(11, 'x') + "ayyyz"}));
  EXPECT_EQ(reader.last_line, 400 + 600 + 208);
}

TEST_F(TablePlacementTest, NoRowIsHigherThanItsPage) {
  Table& table = AddTable(2, 1);
  table.GetRow(1).height = 9000;
  As<TableCell>(table.GetRow(1).First())->down = Alignment::end;
  EXPECT_EQ(MakeLetters(), (Pages{"a", "b"}));
  EXPECT_GT(reader.last_line, 3000);
}

TEST_F(TablePlacementTest, NeighboursBecomeOneCell) {
  Table& table = AddTable(3, 3);
  const auto cell = [&](uint32_t column, uint32_t row) -> TableCell& { return *table.FindSlot(column, row)->cell; };
  // The number says how many cells join the first. To the right of column 1 there is just one, so
  // 2 is too many.
  EXPECT_THROW(MergeCells(cell(1, 0), 2, Direction::right), Common::Exception);
  MergeCells(cell(0, 0), 1, Direction::right);
  // The upper cell is two columns wide and the one below it one, which would give no rectangle.
  // Once the lower two are merged as well, it works.
  EXPECT_THROW(MergeCells(cell(0, 0), 1, Direction::down), Common::Exception);
  MergeCells(cell(0, 1), 1, Direction::right);
  MergeCells(cell(0, 0), 1, Direction::down);
  EXPECT_EQ(&cell(1, 1), &cell(0, 0));
  EXPECT_EQ(cell(2, 1).First()->Next(), nullptr);
  EXPECT_EQ(table.CountColumns(), 3u);
  EXPECT_EQ(MakeLetters(), (Pages{"abdecfghi"}));
}

TEST_F(TablePlacementTest, TextLeavesRoomForTheNotesOfLaterCells) {
  TableRow& row = document.GetBody().Add<Table>().Add<TableRow>();
  AddCell(row, Repeat("a", 12));  // as many as the page has room for
  Paragraph& noted = *As<Paragraph>(AddCell(row, "b").First());
  noted.Add<Note>(style).Add<Paragraph>(style).Add<TextRun>("n\nn", style);
  // The note belongs to the second cell, yet the first must already leave room for it: its two
  // lines cost three of the twelve.
  EXPECT_EQ(MakeLetters(), (Pages{"aaaaaaaaab1nn", "aaa"}));

  reader.pages.clear();
  document.GetBody().Insert(std::make_unique<Paragraph>(style), document.GetBody().First());
  EXPECT_EQ(MakeLetters(), (Pages{"aaaaaaaab1nn", "aaaa"})) << "below other text";
}

// If the time doubled with each level, this wouldn't end.
TEST_F(TablePlacementTest, TablesStandDeepInEachOther) {
  // Two layouts for each level would be 2 to the power of 40. Exact rows and rows without a height
  // are both tried, each as a tower of 40 tables.
  for (const bool is_exact : {true, false}) {
    ContentNode* into = &document.GetBody();
    for (int level = 0; level < 40; ++level) {
      TableRow& row = into->Add<Table>().Add<TableRow>();
      row.is_exact = is_exact;
      row.height = is_exact ? 300 : 0;
      row.keeps_together = true;
      into = &AddCell(row, "a");
      As<Paragraph>(into->First())->Add<Note>(style).Add<Paragraph>(style).Add<TextRun>("n", style);
    }
  }
  EXPECT_GT(MakeLetters().size(), 3u);
}

}  // namespace
}  // namespace qox::Layout
