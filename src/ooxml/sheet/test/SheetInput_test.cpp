/*
 * Reads small workbooks and compares the text and the sizes of their pages with what is expected.
 * A test sets options, names or properties on its SheetFile, adds styles, texts and sheets, and
 * then calls Read, which draws the pages into the file's reader. In the text of a page each line
 * starts with a line break, and the cells of a row follow each other without a gap, so a row of 2
 * and 3 is "\n23". Sizes and clips are looked up in the reader afterwards, at 40 units a point,
 * and warnings in the file's info.
 */
#include "ooxml/sheet/test/SheetFile.h"

namespace qox::Sheets {
namespace {

class SheetInputTest : public testing::Test {
protected:
  void SetUp() override {
    // A skip in SetUp keeps the test's body from running at all.
    if (FontSupport::GetInstalledFonts().empty()) GTEST_SKIP() << "no fonts are installed";
  }
  SheetFile file;
};

// Case i gets a row, a number format with the id 200 + i and the cell style i of its own. The
// second cell of each row holds a bar, so that a value with an empty text still leaves a line: -5
// under ";;;" gives "\n|".
TEST_F(SheetInputTest, ValuesShowAsTheirFormatsWant) {
  struct {
    const char *cell, *code, *shown;
  } const cases[] = {{"<v>1234.5</v>", "#,##0.00", "1,234.50"},
                     {"<v>44197</v>", "d/m/yy", "1/1/21"},
                     {"<v>-5</v>", ";;;", ""},
                     {"<v>0</v>", "0;;", ""},
                     {"<v>7</v>", "0\\h", "7h"},
                     {"<v>7</v>", "[$€-407]0", "€7"},
                     {"<v>0.1</v>", "General", "0.1"},
                     {"<v>1</v>", "0", "TRUE"},
                     {"<v>#DIV/0!</v>", "0", "#DIV/0!"},
                     {"<v>2021-01-01</v>", "d.m.yy", "1.1.21"},
                     {"<v>1</v>", "0", "second"},
                     {"<v>9</v>", "0", "9"},
                     {"<is><t>a_x0041_</t></is>", "0", "aA"}};
  // The type of case i stands at place i here, so a new case needs its type at the same place. For
  // the type s the value is an index into the shared texts: 1 finds "second", whose two runs are
  // joined, and 9 is past the end, so the number itself shows and one warning is counted.
  constexpr const char* kTypes[] = {"n", "n", "n", "n", "n", "n", "n", "b", "e", "d", "s", "s", "inlineStr"};
  std::string rows, formats, codes;
  for (size_t i = 0; i < std::size(cases); ++i) {
    // Ids from 200 on stay clear of the built-in number formats, which end below 164.
    const std::string number = std::to_string(i + 1), id = std::to_string(200 + i);
    codes += "<numFmt numFmtId='" + id + "' formatCode='" + cases[i].code + "'/>";
    formats += "<xf numFmtId='" + id + "'/>";
    rows += "<row r='" + number + "'><c s='" + std::to_string(i) + "' t='" + kTypes[i] + "'>" + cases[i].cell +
            "</c><c t='str'><v>|</v></c></row>";
  }
  file.AddStyles("<numFmts>" + codes + "</numFmts><cellXfs>" + formats + "</cellXfs>")
      .AddTexts("<si><t>first</t></si><si><r><rPr><b/></rPr><t>sec</t></r><r><t>ond</t></r></si>");
  std::string expected;
  for (const auto& one : cases) expected += "\n" + std::string(one.shown) + "|";
  EXPECT_EQ(file.AddSheet(rows).Read(), std::vector{expected});
  EXPECT_EQ(file.info.warnings.size(), 1u) << "one text is missing";
}

TEST_F(SheetInputTest, CheckboxesShowNoText) {
  // The second style carries the complement that makes a cell a checkbox. The TRUE of the first
  // cell vanishes, while the second cell, with the plain style, still shows FALSE.
  file.AddStyles(
      "<cellXfs><xf/><xf><extLst><ext><b:xfComplement i='0'"
      " xmlns:b='http://schemas.microsoft.com/office/spreadsheetml/2022/featurepropertybag'/></ext></extLst></xf>"
      "</cellXfs>");
  EXPECT_EQ(file.AddSheet("<row><c t='b' s='1'><v>1</v></c><c t='b'><v>0</v></c></row>").Read()[0], "\nFALSE");
}

TEST_F(SheetInputTest, DatesMayCountFrom1904) {
  file.properties = "<workbookPr date1904='1'/>";
  file.AddStyles("<cellXfs><xf/><xf numFmtId='14'/></cellXfs>");
  // Day 0 is 1 January 1904 in this system. The format 14 is built in, so the styles needn't
  // define it.
  EXPECT_EQ(file.AddSheet("<row><c s='1'><v>0</v></c></row>").Read()[0], "\n01-01-04");
}

TEST_F(SheetInputTest, PagesAreAsLargeAsTheirCells) {
  file.options.has_sheet_margins = false;
  file.AddSheet("<row r='3'><c r='B3'><v>1</v></c></row>", "<sheetFormatPr defaultRowHeight='15'/>").Read();
  // Just B3 has a value, but the sheet counts from A1: 3 rows of 15 points at 40 units make 1800.
  // Without margins the page is nothing but cells.
  EXPECT_EQ(file.reader.size.y, 3 * 15 * 40);
  EXPECT_EQ(file.reader.size.x % 2, 0) << "there are two columns";
}

TEST_F(SheetInputTest, ColumnsHoldTheNumbersTheyWereFittedTo) {
  // The date has nine characters and the column is little more than nine wide, so text measured
  // slightly too wide would no longer fit.
  file.AddStyles(
      "<numFmts><numFmt numFmtId='200' formatCode='m/d/yyyy'/></numFmts><cellXfs><xf/><xf numFmtId='200'/></cellXfs>");
  file.AddSheet("<row><c s='1'><v>42344</v></c></row>", "<cols><col min='1' max='1' width='9.19921875'/></cols>");
  EXPECT_EQ(file.Read()[0], "\n12/6/2015");
}

TEST_F(SheetInputTest, HiddenRowsAndColumnsLeaveMergedTextSeen) {
  // Row 1 and column A are hidden, which leaves B2 as the one visible cell of the merged A1:B2. It
  // shows the text of A1, the top left cell, and not its own; C1 goes with its row.
  const std::string rows =
      "<row r='1' hidden='1'><c r='A1' t='str'><v>merged</v></c><c r='C1' t='str'><v>no</v></c></row>"
      "<row r='2'><c r='B2' t='str'><v>covered</v></c><c r='C2' t='str'><v>yes</v></c></row>";
  file.AddSheet(rows, "<cols><col min='1' max='1' width='9' hidden='1'/></cols>",
                "<mergeCells><mergeCell ref='A1:B2'/></mergeCells>");
  EXPECT_EQ(file.Read(), std::vector<std::string>{"\nmergedyes"});
}

TEST_F(SheetInputTest, LongTextRunsOverEmptyCellsOnly) {
  const std::string text = "<is><t>much longer than a column is wide</t></is>";
  file.options.has_sheet_margins = false;
  file.AddSheet("<row><c t='inlineStr'>" + text + "</c></row><row><c t='inlineStr'>" + text +
                "</c><c><v>1</v></c></row>")
      .Read();
  // The first text has empty neighbours and gets a wide clip. The second is stopped by the 1 in
  // B2, so its clip is exactly one column wide and serves as the measure for the page below.
  ASSERT_EQ(file.reader.clips.size(), 2u);
  EXPECT_GT(file.reader.clips[0].width, 2 * file.reader.clips[1].width);
  EXPECT_EQ(file.reader.size.x % file.reader.clips[1].width, 0) << "all columns are alike";
  EXPECT_GE(file.reader.size.x, file.reader.clips[0].width) << "the sheet gets as many columns as the text needs";
}

TEST_F(SheetInputTest, PagesSetOnlyTheirPartOfVeryLongText) {
  std::string text;
  // A thousand words of five characters, the space included, make 5000, so no page may have 2500
  // or more. The last page must still reach the end of the text.
  for (int word = 1000; word < 2000; ++word) text += std::to_string(word) + " ";
  file.options.cuts_sheets = true;
  const std::vector<std::string> pages =
      file.AddSheet("<row><c t='inlineStr'><is><t>" + text + "end</t></is></c></row>").Read();
  ASSERT_GT(pages.size(), 20u);
  for (const std::string& page : pages) EXPECT_LT(page.size(), text.size() / 2);
  EXPECT_TRUE(pages.back().ends_with("1999 end"));
}

TEST_F(SheetInputTest, PaperCutsSheetsAndRepeatsTitles) {
  std::string rows;
  for (int row = 1; row <= 60; ++row)
    rows +=
        "<row r='" + std::to_string(row) + "' ht='15' customHeight='1'><c><v>" + std::to_string(row) + "</v></c></row>";
  file.options.cuts_sheets = true;
  file.names =
      "<definedNames><definedName name='_xlnm.Print_Titles' localSheetId='0'>S1!$1:$1</definedName></definedNames>";
  file.AddSheet(rows, {},
                "<pageMargins left='1' right='1' top='1' bottom='1' header='0.5' footer='0.5'/>"
                "<headerFooter><oddFooter>_x0052_&amp;&amp;D &amp;P/&amp;N</oddFooter></headerFooter>"
                "<rowBreaks><brk id='10'/></rowBreaks>");
  // The break ends page 1 after row 10. Page 2 has room for 43 rows of 15 points (645), one of
  // them the repeated title, so 42 are left: 11 to 52. Rows 53 to 60 go to page 3.
  const std::vector<std::string> pages = file.Read();  // 648 points hold 43 rows
  ASSERT_EQ(pages.size(), 3u);
  // In the footer _x0052_ is an R, and the doubled ampersand stands for one, so the D behind it is
  // a letter and not the date. The footer may be drawn before or after the cells, hence two
  // accepted orders.
  EXPECT_TRUE(pages[0].ends_with("\n10\nR&D 1/3") || pages[0].starts_with("\nR&D 1/3\n1\n2")) << pages[0];
  EXPECT_NE(pages[1].find("\n1\n11\n"), std::string::npos) << pages[1];
  EXPECT_NE(pages[1].find("\n52"), std::string::npos) << "the title takes the room of one row";
  EXPECT_EQ(pages[1].find("\n53"), std::string::npos);
}

TEST_F(SheetInputTest, NumbersMayBeTurned) {
  // Turned by 90 degrees, the number runs along the height of the row.
  file.AddStyles("<cellXfs><xf/><xf><alignment textRotation='90'/></xf></cellXfs>");
  EXPECT_EQ(file.AddSheet("<row ht='50' customHeight='1'><c s='1'><v>7</v></c></row>").Read()[0], "\n7");
}

TEST_F(SheetInputTest, FarCellsLeaveNoMillionOfEmptyPages) {
  file.options.cuts_sheets = true;
  // Column FOO is the 4461st, so a grid of pages from A1 to this cell would be nearly all empty.
  // Just the pages with cells are made.
  file.AddSheet("<row r='1'><c r='A1'><v>1</v></c></row><row r='100000'><c r='FOO100000'><v>2</v></c></row>");
  EXPECT_EQ(file.Read(), (std::vector<std::string>{"\n1", "\n2"}));
}

TEST_F(SheetInputTest, WrongPlacesCostTheirCells) {
  // The row 4000000000 is past the last possible one, 1048576, and its cell is dropped. The cell
  // with the unusable place ZZZZ9 still shows behind A2. The column range ends at the largest
  // number of 32 bits, where counting one further would give 0, and the first merge must not
  // swallow the sheet.
  file.AddSheet(
      "<row r='4000000000'><c><v>1</v></c></row><row r='2'><c r='A2'><v>2</v></c><c r='ZZZZ9'><v>3</v></c></row>",
      "<cols><col min='1' max='4294967295' width='9'/></cols>",
      "<mergeCells><mergeCell ref='A1:ZZZZZ99999999'/><mergeCell ref='C1:C2'/><mergeCell ref='B2:D2'/></mergeCells>");
  EXPECT_EQ(file.Read()[0], "\n23");
}

TEST_F(SheetInputTest, FormulasWithoutResultsAreEvaluated) {
  file.names = "<definedNames><definedName name='Twice'>2*S2!$A$1</definedName></definedNames>";
  // B1 has a stored result, the empty text, so its 1/0 isn't evaluated. The shared formula moves
  // with its cell: B2 is A1+A2 = 3, and B3 becomes A2+A3 = 5, from which C3 makes "5!". Twice
  // takes 20 from the second sheet and gives 40. The array fills A4 and B4 with 1 and 2, and the
  // circle in row 5 ends with 0 in both cells.
  file.AddSheet(
          "<row><c><v>1</v></c><c t='str'><f>1/0</f><v></v></c></row>"
          "<row><c><v>2</v></c><c><f t='shared' si='0' ref='B2:B3'>A1+A2</f></c></row>"
          "<row><c><v>3</v></c><c><f t='shared' si='0'/></c><c><f>B3&amp;\"!\"</f></c><c><f>Twice</f></c></row>"
          "<row><c><f t='array' ref='A4:B4'>{1,2}</f></c><c/><c><f>1/0</f></c></row>"
          "<row><c><f t='array' ref='A5:B5'>A5:B5+1</f></c><c/></row>")  // a circle
      .AddSheet("<row><c><v>20</v></c></row>");
  EXPECT_EQ(file.Read()[0], "\n1\n23\n355!40\n12#DIV/0!\n00");
}

}  // namespace
}  // namespace qox::Sheets
