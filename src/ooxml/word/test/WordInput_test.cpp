/*
 * Has whole documents read through WordFile and checks the tree of layout elements that they
 * become: styles, fields, tables, frames, sections, lists, notes, drawings and embedded chunks.
 * Most tests compare the text of Describe, where the depth of the brackets shows which element
 * lies in which; others walk to an element and look at its properties. Lengths in the tree have 40
 * units to a point. So a twentieth of a point in the XML becomes 2 units, an eighth, as in
 * borders, 5 units, a half point, as in sizes, 20, and 12700 of the units of drawings become 40.
 * Parts get their relationship ids in the order in which they are added, which is why the bodies
 * can refer to rId1.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "io/opc/VeiledFont.h"
#include "layout/elements/boxes/Box.h"
#include "layout/elements/boxes/FloatingBox.h"
#include "layout/elements/insets/Canvas.h"
#include "layout/elements/tables/Table.h"
#include "layout/paginate/lists/ListMarkers.h"
#include "ooxml/word/test/WordFile.h"

namespace qox::OOXML {
namespace {

using Layout::ResolvedFormat;
using Layout::ResolvedParagraph;

TEST(WordInput, StylesOfParagraphAndRunExcludeEachOther) {
  // H and Loop are based on each other. Reading has to end all the same, and H still gets the size
  // of Loop, 30 half points.
  const std::string styles =
      "<w:style w:type='paragraph' w:styleId='H'><w:basedOn w:val='Loop'/><w:rPr><w:b/></w:rPr></w:style>"
      "<w:style w:type='paragraph' w:styleId='Loop'><w:basedOn w:val='H'/><w:rPr><w:sz w:val='30'/></w:rPr></w:style>"
      "<w:style w:type='character' w:styleId='Strong'><w:rPr><w:b/><w:i/></w:rPr></w:style>";
  const std::string heading = "<w:pStyle w:val='H'/>", strong = "<w:rStyle w:val='Strong'/>";
  const auto document =
      WordFile(Paragraph(MakeRun("a") + MakeRun("b", strong) + MakeRun("c", strong + "<w:b/>"), heading) +
               Paragraph(MakeRun("d", strong) + MakeRun("e", "<w:vanish/>")))
          .Add("styles", "styles", styles)
          .Read();
  // Bold in both the paragraph style and the character style cancels out, so b is only italic.
  // Bold stated by the run itself holds as it is, so c has both, and so has d, whose paragraph has
  // no style. The hidden e leaves nothing.
  EXPECT_EQ(Describe(document->GetBody()), "[a*b/c*/][d*/]");
  const auto* first = Layout::As<Layout::Paragraph>(document->GetBody().First());
  EXPECT_EQ(Layout::As<Layout::TextRun>(first->First())->style->Get<&ResolvedFormat::size>(), 15 * 40);
}

TEST(WordInput, LettersHaveLinesAndMarks) {
  const std::string w14 = "xmlns:w14='http://schemas.microsoft.com/office/word/2010/wordml'";
  // The width of 12700 is one point, so 40 units. The prefix w14 has to be declared here, as
  // WordFile only knows w and r.
  const auto effect = [&](const std::string& name, const std::string& fill) {
    return "<w14:" + name + " " + w14 + " w14:w='12700'>" + fill + "</w14:" + name + ">";
  };
  // Alpha states how transparent a color is: 80000 is 80%, which leaves 20% of 255, or 0x33.
  const std::string red = "<w14:solidFill><w14:srgbClr w14:val='FF0000'/></w14:solidFill>", none = "<w14:noFill/>",
                    faint =
                        "<w14:solidFill><w14:srgbClr w14:val='FF0000'><w14:alpha w14:val='80000'/></w14:srgbClr>"
                        "</w14:solidFill>",
                    two_reds =
                        "<w14:gradFill><w14:gsLst><w14:gs w14:pos='0'><w14:srgbClr w14:val='FF0000'/></w14:gs>"
                        "<w14:gs w14:pos='100000'><w14:srgbClr w14:val='990000'/></w14:gs></w14:gsLst></w14:gradFill>";
  // A color of 0 means that the letters aren't filled. The plain outline makes a line of 20 units
  // for letters of 25 points. A gradient gives the line its first color but leaves the letters
  // black. A fill beats w:color, which may also be the name of a color.
  const struct {
    std::string properties;
    uint32_t color, line;
    Layout::Unit thickness;
  } cases[] = {{"<w:outline/><w:sz w:val='50'/>", 0, 0xFF000000, 20},
               {effect("textOutline", red), 0xFF000000, 0xFFFF0000, 40},
               {effect("textOutline", red) + effect("textFill", none), 0, 0xFFFF0000, 40},
               {effect("textOutline", none), 0xFF000000, 0, 0},
               {"<w:color w:val='00FF00'/>" + effect("textFill", red), 0xFFFF0000, 0, 0},
               {effect("textFill", faint), 0x33FF0000, 0, 0},
               {effect("textOutline", two_reds) + effect("textFill", two_reds), 0xFF000000, 0xFFFF0000, 40},
               {"<w:color w:val='orange'/>", 0xFFFFA500, 0, 0}};
  for (const auto& one : cases) {
    const auto document = WordFile(Paragraph(MakeRun("a", one.properties))).Read();
    const auto* run = Layout::As<Layout::TextRun>(Layout::AsNode(document->GetBody().First())->First());
    const Layout::ResolvedFormat format = run->style->Resolve().text;
    EXPECT_EQ(format.color, one.color) << one.properties;
    EXPECT_EQ(format.outline_color, one.line) << one.properties;
    EXPECT_EQ(format.outline, one.thickness) << one.properties;
  }
}

TEST(WordInput, FieldsShowTheirResultsAndPagesAreCountedAnew) {
  const auto mark = [](const std::string& type) { return "<w:r><w:fldChar w:fldCharType='" + type + "'/></w:r>"; };
  // The instruction goes in without escaping, so a caller can close w:instrText in the middle of a
  // word and open it again, as is done below with PAGE.
  const auto field = [&](const std::string& instruction, const std::string& result) {
    return mark("begin") + "<w:r><w:instrText>" + instruction + "</w:instrText></w:r>" + mark("separate") +
           MakeRun(result) + mark("end");
  };
  // The TOC begins in the second paragraph, shows its result in the third and ends in the fourth.
  // As the second one ends within the instruction, it joins the third, so six paragraphs become
  // five. PAGE and NUMPAGES drop their old results for the fields #0 and #1, even where there is
  // no result at all.
  const auto document =
      WordFile(
          Paragraph(MakeRun("1") + field(" QUOTE ", "2") + field(" PA</w:instrText><w:instrText>GE \\* roman ", "iv")) +
          Paragraph(mark("begin") + "<w:r><w:instrText>TOC</w:instrText></w:r>") +
          Paragraph(mark("separate") + field("HYPERLINK \"http://a\\\\b\" \\l \"c d\"", "3")) + Paragraph(mark("end")) +
          Paragraph("<w:fldSimple w:instr='NUMPAGES'>" + MakeRun("7") + MakeRun("8") + "</w:fldSimple>") +
          Paragraph(mark("begin") + "<w:r><w:instrText>PAGE</w:instrText></w:r>" + mark("end")))
          .Read();
  EXPECT_EQ(Describe(document->GetBody()), "[12#0][3][][#1][#0]");
  const auto* link = Layout::As<Layout::Paragraph>(document->GetBody().First()->Next());
  // The doubled backslash stands for one, and \l adds the place behind a #.
  EXPECT_EQ(Layout::As<Layout::TextRun>(link->First())->style->Get<&ResolvedFormat::link>(), "http://a\\b#c d");
}

TEST(WordInput, MergedCellsAreOne) {
  const auto cell = [](const std::string& text, const std::string& properties = "") {
    return "<w:tc><w:tcPr>" + properties + "</w:tcPr>" + Paragraph(MakeRun(text)) + "</w:tc>";
  };
  const std::string line = "<w:tcBorders><w:bottom w:val='single' w:sz='8'/></w:tcBorders>";
  // The first column is merged over two rows, and b covers two columns. The cell that goes on
  // leaves no element, so the second row only has c and d.
  const auto document =
      WordFile("<w:tbl><w:tr>" + cell("a", "<w:vMerge w:val='restart'/>") + cell("b", "<w:gridSpan w:val='2'/>") +
               "</w:tr><w:tr>" + cell("", "<w:vMerge/>" + line) + cell("c") + cell("d") + "</w:tr></w:tbl>" +
               Paragraph(""))
          .Read();
  EXPECT_EQ(Describe(document->GetBody()), "[[[[a]][[b]]][[[c]][[d]]]][]");
  const auto& table = *Layout::As<Layout::Table>(document->GetBody().First());
  // The place in the second row belongs to the cell that begins in row 0.
  EXPECT_EQ(table.FindSlot(0, 1)->first_row, 0u);
  // The line at the bottom comes from the lower of the merged cells, where the whole one ends.
  EXPECT_EQ((*table.FindSlot(0, 0)->cell->border)[Layout::Direction::down].thickness, 40);
  EXPECT_EQ(table.FindSlot(2, 0)->columns, 2u);

  const std::string begins = "<w:vMerge w:val='restart'/>", goes_on = "<w:vMerge/>", wide = "<w:gridSpan w:val='2'/>";
  // The two cells below a fill its place exactly, and the wide one below b and c fills both of
  // theirs, so the second row is empty. The cell with d begins where a does but ends one column
  // earlier, so it stays a cell of its own although it says that it goes on.
  const auto blocks = WordFile("<w:tbl><w:tr>" + cell("a", begins + wide) + cell("b", begins) + cell("c", begins) +
                               "</w:tr><w:tr>" + cell("", goes_on) + cell("", goes_on) + cell("", goes_on + wide) +
                               "</w:tr><w:tr>" + cell("d", goes_on) + cell("e") + "</w:tr></w:tbl>")
                          .Read();
  EXPECT_EQ(Describe(blocks->GetBody()), "[[[[a]][[b]][[c]]][][[[d]][[e]]]]") << "edges on both sides count";

  const std::string high = "<w:tcMar><w:top w:w='300' w:type='dxa'/></w:tcMar>";
  // Cells that go on from nothing are ordinary cells and keep their text.
  const auto loose = WordFile("<w:tbl><w:tr>" + cell("a", high) + cell("b", goes_on) + "</w:tr><w:tr>" +
                              cell("c", goes_on) + cell("d", goes_on) + "</w:tr></w:tbl>")
                         .Read();
  EXPECT_EQ(Describe(loose->GetBody()), "[[[[a]][[b]]][[[c]][[d]]]]") << "no merged cell begins here";
  const auto& margins = *Layout::As<Layout::Table>(loose->GetBody().First());
  // The margin of one cell at the top counts for its whole row, but not for the next one.
  EXPECT_EQ(margins.FindSlot(1, 0)->cell->padding[Layout::Direction::up], 600) << "as wide as in the first cell";
  EXPECT_EQ(margins.FindSlot(1, 1)->cell->padding[Layout::Direction::up], 0);

  // The grid has two columns and the row four cells. Both cells without width go away, so that a
  // and b fit the grid.
  const std::string column = "<w:gridCol w:w='900'/>", nothing = "<w:tcW w:w='0' w:type='dxa'/>" + goes_on;
  const auto remnants = WordFile("<w:tbl><w:tblGrid>" + column + column + "</w:tblGrid><w:tr>" + cell("a") +
                                 cell("", nothing) + cell("", nothing) + cell("b") + "</w:tr></w:tbl>")
                            .Read();
  EXPECT_EQ(Describe(remnants->GetBody()), "[[[[a]][[b]]]]") << "more cells than columns, some without any width";
}

// A line at the side of merged cells may be there in some rows only. The whole cell has one border
// for its full height, so such a line has to move to the neighbour in the row that states it.
TEST(WordInput, MergedCellsHaveTheSideLinesOfEachRow) {
  const auto row = [](const std::string& merge, const std::string& line) {
    return "<w:tr><w:tc><w:tcPr>" + merge + "<w:tcBorders>" + line + "</w:tcBorders></w:tcPr><w:p/></w:tc>" +
           "<w:tc><w:p/></w:tc></w:tr>";
  };
  const std::string line = "<w:right w:val='single' w:sz='8'/>";
  // The line stands at the right of the first row and not of the second.
  const std::string rows = row("<w:vMerge w:val='restart'/>", line) + row("<w:vMerge/>", "") + "</w:tbl>";
  const auto document = WordFile("<w:tbl>" + rows).Read();
  const auto& table = *Layout::As<Layout::Table>(document->GetBody().First());
  const auto shows = [&](uint32_t column, uint32_t number, Layout::Direction side) {
    const auto& border = table.FindSlot(column, number)->cell->border;
    return border && (*border)[side].IsVisible();
  };
  EXPECT_FALSE(shows(0, 0, Layout::Direction::right)) << "or it would go down to the end";
  EXPECT_TRUE(shows(1, 0, Layout::Direction::left));
  EXPECT_FALSE(shows(1, 1, Layout::Direction::left));

  // Cells with space between them share no edge, so the neighbour can't take the line over and the
  // merged cell keeps it.
  const auto apart = WordFile("<w:tbl><w:tblPr><w:tblCellSpacing w:w='100' w:type='dxa'/></w:tblPr>" + rows).Read();
  const auto& framed = *Layout::As<Layout::Table>(apart->GetBody().First())->FindSlot(0, 0)->cell;
  EXPECT_TRUE((*framed.border)[Layout::Direction::right].IsVisible()) << "cells with space between them";

  const auto cell = [](const std::string& properties) {
    return "<w:tc><w:tcPr>" + properties + "</w:tcPr><w:p/></w:tc>";
  };
  const std::string lines = "<w:tcBorders>" + line + "</w:tcBorders>";
  // Here the lower row has two cells below the wide one. The right edge belongs to the second of
  // them, which has the line too, so it goes all the way down and may stay with the merged cell.
  const auto split =
      WordFile("<w:tbl><w:tr>" + cell("<w:gridSpan w:val='2'/><w:vMerge w:val='restart'/>" + lines) + cell("") +
               "</w:tr><w:tr>" + cell("<w:vMerge/>") + cell("<w:vMerge/>" + lines) + cell("") + "</w:tr></w:tbl>")
          .Read();
  const auto& whole = *Layout::As<Layout::Table>(split->GetBody().First())->FindSlot(0, 0)->cell;
  EXPECT_TRUE((*whole.border)[Layout::Direction::right].IsVisible()) << "the lower row has two cells there";

  // The text between the rows makes up for the hidden ones in number, not in place.
  const std::string hidden = "<w:tr><w:trPr><w:hidden/></w:trPr>" + cell("") + "</w:tr>",
                    text = Paragraph(MakeRun("x"));
  const std::string left = "<w:tcBorders><w:left w:val='single' w:sz='8'/></w:tcBorders>";
  const std::string narrow = "<w:tr>" + cell("") + "</w:tr>";
  // The XML has eight rows, two of them hidden. The table has eight as well, six with cells and
  // two made of the text, but they aren't the same ones. Row numbers can't be used to look up
  // lines then, so the merged cell keeps the left line that it begins with.
  const auto moved =
      WordFile("<w:tbl>" + hidden + hidden + "<w:tr>" + cell("") + cell("<w:vMerge w:val='restart'/>" + left) +
               "</w:tr><w:tr>" + cell("") + cell("<w:vMerge/>") + "</w:tr>" + narrow + narrow + text + narrow + text +
               narrow + "</w:tbl>")
          .Read();
  const auto& merged = *Layout::As<Layout::Table>(moved->GetBody().First())->FindSlot(1, 0)->cell;
  EXPECT_TRUE((*merged.border)[Layout::Direction::left].IsVisible());
}

TEST(WordInput, ParagraphsBetweenRowsStayThere) {
  const auto row = [](const std::string& text, const std::string& merge = "") {
    return "<w:tr><w:tc><w:tcPr>" + merge + "</w:tcPr>" + Paragraph(MakeRun(text)) + "</w:tc></w:tr>";
  };
  // The text b becomes a row of its own. As c is merged over two rows, d can't stand between them
  // and goes below, into one row with the empty paragraph that follows. The row that only goes on
  // stays empty, and f, after the last row, leaves the table.
  const auto document =
      WordFile("<w:tbl>" + row("a") + Paragraph(MakeRun("b")) + row("c", "<w:vMerge w:val='restart'/>") +
               Paragraph(MakeRun("d")) + row("", "<w:vMerge/>") + Paragraph("") + row("e") + Paragraph(MakeRun("f")) +
               "</w:tbl>")
          .Read();
  EXPECT_EQ(Describe(document->GetBody()), "[[[[a]]][[[b]]][[[c]]][][[[d][]]][[[e]]]][f]") << "merged cells stay whole";
}

TEST(WordInput, RowsStayWithTheNextOnesAsTheirTextDoes) {
  // The first row has such a paragraph in its first cell, the second row only in its second cell.
  const std::string kept = "<w:tc><w:p><w:pPr><w:keepNext/></w:pPr></w:p></w:tc>", plain = "<w:tc><w:p/></w:tc>";
  const auto document =
      WordFile("<w:tbl><w:tr>" + kept + plain + "</w:tr><w:tr>" + plain + kept + "</w:tr></w:tbl>").Read();
  const auto& table = *Layout::As<Layout::Table>(document->GetBody().First());
  EXPECT_TRUE(table.GetRow(0).keeps_with_next);
  EXPECT_FALSE(table.GetRow(1).keeps_with_next) << "only the first cell counts";
}

// The cells ask for an inch and two; no grid knows better.
TEST(WordInput, ColumnsHaveTheWidthsOfTheirCells) {
  // Gives the width of the second column in points. Its cell asks for 2880 twentieths, which is
  // 144.
  const auto read = [](const std::string& grid, const std::string& first = "w:type='dxa' w:w='1440'") {
    std::string row = "<w:tr>";
    for (const std::string& width : {first, std::string("w:type='dxa' w:w='2880'")})
      row += "<w:tc><w:tcPr><w:tcW " + width + "/></w:tcPr>" + Paragraph("") + "</w:tc>";
    const auto document = WordFile("<w:tbl><w:tblGrid>" + grid + "</w:tblGrid>" + row + "</w:tr></w:tbl>").Read();
    return Layout::As<Layout::Table>(document->GetBody().First())->widths.at(1).value;
  };
  EXPECT_EQ(read(""), 144);
  EXPECT_EQ(read("<w:gridCol w:w='900'/>"), 144) << "a column is missing";
  // A grid of equal columns gives way to the widths of the cells.
  EXPECT_EQ(read("<w:gridCol w:w='900'/><w:gridCol w:w='900'/>"), 144);
  // Columns of different widths in the grid win: 1000 twentieths are 50 points.
  EXPECT_EQ(read("<w:gridCol w:w='900'/><w:gridCol w:w='1000'/>"), 50);
  EXPECT_EQ(read("", "w:type='pct' w:w='2500'"), 144) << "a length beside a share";
  // With neither a grid nor widths of cells the content decides.
  const auto unknown = WordFile("<w:tbl><w:tr><w:tc>" + Paragraph("") + "</w:tc></w:tr></w:tbl>").Read();
  EXPECT_TRUE(Layout::As<Layout::Table>(unknown->GetBody().First())->fits_content);
  // A grid column of 100 twentieths has only 5 points, so it is replaced by an automatic width.
  const auto tiny = WordFile("<w:tbl><w:tblGrid><w:gridCol w:w='100'/></w:tblGrid><w:tr><w:tc>" + Paragraph("") +
                             "</w:tc></w:tr></w:tbl>")
                        .Read();
  EXPECT_EQ(Layout::As<Layout::Table>(tiny->GetBody().First())->widths.at(0).kind, Layout::ColumnWidth::automatic)
      << "no text has room in such a grid";
  const auto open = WordFile(
                        "<w:tbl><w:tblPr><w:tblW w:w='5000' w:type='pct'/></w:tblPr><w:tr><w:tc><w:tcPr>"
                        "<w:tcW w:w='1440' w:type='dxa'/></w:tcPr><w:p/></w:tc><w:tc><w:p/></w:tc></w:tr></w:tbl>")
                        .Read();
  // 1440 twentieths are 72 points. The second column has no width, which is what an empty
  // ColumnWidth says.
  const std::vector<Layout::ColumnWidth> widths = {{Layout::ColumnWidth::fixed, 72}, {}};
  EXPECT_EQ(Layout::As<Layout::Table>(open->GetBody().First())->widths, widths) << "the second one takes the rest";
}

// In mode 14 the table reaches into the margins of the page by those of its cells, so that their
// text lines up with the text around. From mode 15 on the table itself does.
TEST(WordInput, UpToWord2010SharesOfThePageAreThoseOfTheText) {
  const auto read = [](const std::string& mode, const std::string& more = "") {
    const std::string setting = "<w:compatSetting w:name='compatibilityMode' w:val='" + mode + "'/>";
    // The width of 2500 is a share of the room, so it matters how much room there is.
    const auto document =
        WordFile("<w:tbl><w:tblPr><w:tblW w:w='2500' w:type='pct'/>" + more +
                 "<w:tblCellMar><w:left w:w='100' w:type='dxa'/><w:right w:w='60' w:type='dxa'/></w:tblCellMar>"
                 "</w:tblPr><w:tblGrid><w:gridCol w:w='900'/></w:tblGrid><w:tr><w:tc><w:p/></w:tc></w:tr></w:tbl>")
            .Add("settings", "settings", "<w:compat>" + setting + "</w:compat>")
            .Read();
    const auto& table = *Layout::As<Layout::Table>(document->GetBody().First());
    return std::pair(table.beyond_room, table.indent);
  };
  using Room = std::pair<Layout::Unit, Layout::Unit>;
  // The margins of 100 and 60 give 2 * 160 = 320 of additional room, and the left one moves the
  // table by -200. An indent that is stated, even of 0, leaves the room as it is, but the table
  // still moves.
  EXPECT_EQ(read("14"), Room(320, -200)) << "the margins of its cells";
  EXPECT_EQ(read("14", "<w:tblInd w:w='0' w:type='dxa'/>"), Room(0, -200));
  EXPECT_EQ(read("15"), Room(0, 0));
}

TEST(WordInput, NothingBelowATableHasNoHeight) {
  const auto table = [](const std::string& content) {
    return "<w:tbl><w:tr><w:tc>" + content + "</w:tc></w:tr></w:tbl>";
  };
  const std::string inner = table(Paragraph(MakeRun("a")));
  // A cell has to end with a paragraph. Below an inner table a single empty one is there only for
  // that and is left out, but two of them stay. Both outer tables follow each other directly, so
  // they become two rows of one table.
  const auto document = WordFile(table(inner + Paragraph("")) + table(inner + Paragraph("") + Paragraph(""))).Read();
  EXPECT_EQ(Describe(document->GetBody()), "[[[[[[[a]]]]]][[[[[[a]]]][][]]]]") << "neighbours are one table";
}

TEST(WordInput, RowsHaveTheirOwnBorders) {
  const std::string cells = "<w:tc>" + Paragraph("") + "</w:tc><w:tc>" + Paragraph("") + "</w:tc>";
  // Only the second row has an exception with lines between its cells.
  const auto document = WordFile("<w:tbl><w:tr>" + cells +
                                 "</w:tr><w:tr><w:tblPrEx><w:tblBorders><w:insideV w:val='single' w:sz='8'/>"
                                 "</w:tblBorders></w:tblPrEx>" +
                                 cells + "</w:tr></w:tbl>")
                            .Read();
  const auto& table = *Layout::As<Layout::Table>(document->GetBody().First());
  // The right line of the first cell is 0 in row 0 and 8 eighths of a point, or 40 units, in row
  // 1.
  for (const uint32_t row : {0, 1})
    EXPECT_EQ((*table.FindSlot(0, row)->cell->border)[Layout::Direction::right].thickness, row * 40);
}

TEST(WordInput, RowsStandWhereTheySayElseWithTheirTable) {
  using Place = std::optional<Layout::Alignment>;
  const auto row = [](const std::string& place) {
    return "<w:tr><w:trPr>" + place + "</w:trPr><w:tc>" + Paragraph("") + "</w:tc></w:tr>";
  };
  // The style centers the table. A row without a place of its own has an empty value and goes with
  // the table, and only the second one states where it stands.
  const std::string styles =
      "<w:style w:type='table' w:styleId='T'><w:tblPr><w:jc w:val='center'/><w:tblInd w:w='20'/></w:tblPr></w:style>";
  const auto document = WordFile("<w:tbl><w:tblPr><w:tblStyle w:val='T'/></w:tblPr>" + row("") +
                                 row("<w:jc w:val='right'/>") + "</w:tbl>")
                            .Add("styles", "styles", styles)
                            .Read();
  const auto& table = *Layout::As<Layout::Table>(document->GetBody().First());
  EXPECT_EQ(table.across, Layout::Alignment::middle);
  EXPECT_EQ(table.GetRow(0).across, Place());
  EXPECT_EQ(table.GetRow(1).across, Place(Layout::Alignment::end));
}

// Each row leaves out the first column and says how wide the gap is.
TEST(WordInput, RowsMayBeginBesideTheColumns) {
  const auto row = [](const std::string& width) {
    return "<w:tr><w:trPr><w:gridBefore w:val='1'/><w:wBefore " + width + "/></w:trPr><w:tc>" + Paragraph("") +
           "</w:tc></w:tr>";
  };
  const auto document = WordFile("<w:tbl><w:tblGrid><w:gridCol w:w='1000'/><w:gridCol w:w='2000'/></w:tblGrid>" +
                                 row("w:w='1000' w:type='dxa'") + row("w:w='1500'") + row("w:w='1500' w:type='pct'") +
                                 "</w:tbl>")
                            .Read();
  const auto& table = *Layout::As<Layout::Table>(document->GetBody().First());
  // A gap of 1000 is as wide as the column, so nothing shifts. 1500 is 500 more, which makes 1000
  // units, and a width without a type counts as a length. A share can't be compared with the
  // column and shifts nothing.
  for (const auto& [number, shift] : {std::pair{0u, 0}, {1u, 1000}, {2u, 0}})
    EXPECT_EQ(table.GetRow(number).shift, shift) << number;
}

TEST(WordInput, TextOfFloatingTablesStandsWhereTheyAreSaidTo) {
  const auto document = WordFile("<w:tbl><w:tblPr><w:tblpPr w:tblpX='500'/></w:tblPr><w:tr><w:tc>" + Paragraph("") +
                                 "</w:tc></w:tr></w:tbl>" + Paragraph(""))
                            .Add("settings", "settings", "")
                            .Read();
  const auto* box = Layout::As<Layout::FloatingBox>(Layout::AsNode(document->GetBody().First())->First());
  ASSERT_TRUE(box);
  // The place of 500 is that of the text. The box has to begin earlier by the left margin of the
  // cell, which is 108 where nothing else is said.
  EXPECT_EQ(box->across.offset, 2 * (500 - 108));
}

// The frame becomes a box that has the border, so it has to go from the paragraph inside, or it
// would be drawn twice.
TEST(WordInput, FramesTakeTheBordersOfTheirText) {
  const auto document = WordFile(Paragraph(MakeRun("a"),
                                           "<w:framePr w:w='1000' w:h='2000' w:hAnchor='margin'/>"
                                           "<w:pBdr><w:top w:val='single' w:sz='8'/></w:pBdr>") +
                                 Paragraph(""))
                            .Read();
  const auto* frame = Layout::AsNode(Layout::AsNode(document->GetBody().First())->First());
  const auto* box = Layout::As<Layout::Box>(frame->First());
  ASSERT_TRUE(box);
  EXPECT_EQ(box->border[Layout::Direction::up].thickness, 40);
  // The height of 2000 twentieths includes the line, so 40 units are taken off.
  EXPECT_EQ(box->height, 4000 - 40);
  const auto* text = Layout::As<Layout::Paragraph>(box->First());
  EXPECT_EQ(text->style->Get<&Layout::ResolvedParagraph::border>(), Layout::BoxBorder());
}

// Text may stand in front of it, as there is more than an inch of room.
TEST(WordInput, FramesKeepToTheMarginsOfTheirOwnSection) {
  // The properties of a section stand at its end, in its last paragraph or behind the last one of
  // the body, so a frame is read before the margins that belong to it.
  const auto end = [](const std::string& margin) {
    return "<w:sectPr><w:pgSz w:w='9000' w:h='9000'/><w:pgMar w:left='" + margin + "'/></w:sectPr>";
  };
  // The frame begins 4000 from the edge of the page. With the margin of its own section, 1000,
  // there are 3000 left beside it, more than the 1440 of an inch. With the 3000 of the second
  // section there would be only 1000, and the frame would be treated differently.
  const auto document =
      WordFile(Paragraph(MakeRun("a"), "<w:framePr w:w='1000' w:x='4000' w:hAnchor='page' w:wrap='around'/>") +
               Paragraph(MakeRun("b"), end("1000")) + Paragraph(MakeRun("c")) + end("3000"))
          .Read();
  const auto* section = Layout::As<Layout::Section>(document->First());
  const auto* frame = Layout::As<Layout::FloatingBox>(Layout::AsNode(section->First())->First());
  ASSERT_TRUE(frame);
  EXPECT_EQ(frame->distance[Layout::Direction::left], 0);
}

TEST(WordInput, FramesStandWhereTheirStyleSays) {
  const std::string styled = "<w:pStyle w:val='F'/>", frame = "<w:framePr w:wrap='around'/>";
  // The first paragraph has a frame that says nothing about its place, so width, anchor and
  // alignment come from the style. The second one states a place of 4000, which replaces the
  // alignment of the style. The third has only the style and takes both frames in as ordinary
  // text.
  const auto document =
      WordFile(Paragraph(MakeRun("a"), styled + frame) + Paragraph(MakeRun("b"), styled + "<w:framePr w:x='4000'/>") +
               Paragraph(MakeRun("c"), styled))
          .Add("styles", "styles",
               "<w:style w:type='paragraph' w:styleId='F'><w:pPr><w:framePr w:w='4000' w:vAnchor='text' "
               "w:xAlign='right' w:y='1'/></w:pPr></w:style>")
          .Read();
  EXPECT_EQ(Describe(document->GetBody()), "[[[b]][[a]]c]") << "a paragraph that names none itself stands in the text";
  // The frame of b comes first in the paragraph and that of a behind it.
  const auto& own = *Layout::As<Layout::FloatingBox>(Layout::AsNode(document->GetBody().First())->First());
  const auto& styles = *Layout::As<Layout::FloatingBox>(own.Next());
  EXPECT_EQ(styles.width, 8000);
  EXPECT_EQ(styles.across.alignment, Layout::Alignment::end);
  EXPECT_EQ(styles.down.from, Layout::FloatPlace::From::paragraph);
  EXPECT_EQ(own.across.alignment, Layout::Alignment::none);
  EXPECT_EQ(own.across.offset, 8000);
}

// The line between paragraphs is kept apart from the border around them, even if there is no
// neighbour yet. 16 eighths of a point are 80 units.
TEST(WordInput, NeighboursHaveLinesBetweenThem) {
  const std::string paragraph =
      Paragraph("", "<w:pBdr><w:top w:val='single' w:sz='8'/><w:between w:val='single' w:sz='16'/></w:pBdr>");
  const auto document = WordFile(paragraph).Read();
  const auto& style = *Layout::As<Layout::Paragraph>(document->GetBody().First())->style;
  EXPECT_EQ(style.Get<&Layout::ResolvedParagraph::border>()[Layout::Direction::up].thickness, 40);
  EXPECT_EQ(style.Get<&Layout::ResolvedParagraph::between>().thickness, 80);
}

// The paragraph states only a bottom line. The top line of the style must stay, so sides are put
// together one by one instead of one border replacing the other.
TEST(WordInput, ParagraphsAddSidesToTheBordersOfTheirStyle) {
  // Ends the border and the paragraph properties of the style as well.
  const std::string line = " w:val='single' w:sz='8'/></w:pBdr></w:pPr>";
  const auto document =
      WordFile(Paragraph(MakeRun("x"), "<w:pStyle w:val='s'/><w:pBdr><w:bottom w:val='single' w:sz='16'/></w:pBdr>"))
          .Add("styles", "styles",
               "<w:style w:type='paragraph' w:styleId='s'><w:pPr><w:pBdr><w:top" + line + "</w:style>")
          .Read();
  const auto* paragraph = Layout::As<Layout::Paragraph>(document->GetBody().First());
  const auto border = paragraph->style->Get<&Layout::ResolvedParagraph::border>();
  EXPECT_EQ(border[Layout::Direction::up].thickness, 40);
  EXPECT_EQ(border[Layout::Direction::down].thickness, 80);
}

// A space and signs between both scripts go with the Latin letters, unless the document or the run wants otherwise.
TEST(WordInput, SignsHaveTheFontThatWordTakes) {
  // Joins the texts of all runs with a | behind each, so that every change of the font shows.
  const auto show = [](const std::string& east_asian, const std::string& settings) {
    const std::string fonts = "<w:rFonts w:ascii='A' w:hAnsi='A' w:hint='eastAsia' w:eastAsia='" + east_asian + "'/>";
    const auto document = WordFile(Paragraph(MakeRun("a\xE2\x80\x9D \xE4\xB8\xAD b", fonts)))
                              .Add("settings", "settings", "<w:compat>" + settings + "</w:compat>")
                              .Read();
    std::string shown;
    for (const auto* run = Layout::AsNode(document->GetBody().First())->First(); run; run = run->Next())
      shown += Layout::As<Layout::TextRun>(run)->text + "|";
    return shown;
  };
  // Because of the hint the closing quote has the East Asian font, like the Chinese letter, while
  // the spaces go with the Latin letters. That makes five pieces.
  EXPECT_EQ(show("B", ""), "a|\xE2\x80\x9D| |\xE4\xB8\xAD| b|");
  // With both settings the spaces beside the Chinese letter take its font, so three pieces are
  // left.
  EXPECT_EQ(show("B", "<w:balanceSingleByteDoubleByteWidth/><w:useFELayout/>"), "a|\xE2\x80\x9D \xE4\xB8\xAD |b|");
  // With Times New Roman as the East Asian font nothing is split.
  EXPECT_EQ(show("Times New Roman", ""), "a\xE2\x80\x9D \xE4\xB8\xAD b|");
}

// The third cell has to find the style of the first one again, although a cell with a different
// one stands between them.
TEST(WordInput, CellsThatLookAlikeShareOneStyle) {
  const auto cell = [](const std::string& properties) {
    return "<w:tc><w:p><w:pPr>" + properties + "</w:pPr><w:r><w:t>a</w:t></w:r></w:p></w:tc>";
  };
  const std::string centered = "<w:jc w:val='center'/>", indented = centered + "<w:ind w:left='20'/>";
  const auto document =
      WordFile("<w:tbl><w:tr>" + cell(centered) + cell(indented) + cell(centered) + "</w:tr></w:tbl>").Read();
  const auto& table = *Layout::As<Layout::Table>(document->GetBody().First());
  // Gives the style object itself, so equal means the same one and not one with the same
  // properties.
  const auto get = [&](uint32_t column) {
    return Layout::As<Layout::Paragraph>(table.FindSlot(column, 0)->cell->First())->style;
  };
  EXPECT_EQ(get(0), get(2));
  EXPECT_NE(get(0), get(1));
}

TEST(WordInput, CellsLoseTheirBordersWhenToldClearly) {
  const auto cell = [](const std::string& border) {
    return "<w:tc><w:tcPr><w:tcBorders><w:top " + border + "/></w:tcBorders></w:tcPr>" + Paragraph("") + "</w:tc>";
  };
  // A plain "none" doesn't take the line of the table away, but "none" with a color does, and so
  // does "nil". The line of the table has no width and gets 10 units. 255 eighths of a point would
  // be 1275 units, but 480, or 12 points, is the most.
  const auto document =
      WordFile("<w:tbl><w:tblPr><w:tblBorders><w:top w:val='single'/></w:tblBorders></w:tblPr><w:tr>" +
               cell("w:val='none'") + cell("w:val='none' w:color='00FF00'") + cell("w:val='nil'") +
               cell("w:val='single' w:sz='255'") + "</w:tr></w:tbl>")
          .Read();
  const auto& table = *Layout::As<Layout::Table>(document->GetBody().First());
  const Layout::Unit widths[] = {10, 0, 0, 480};
  for (uint32_t column = 0; column < 4; ++column)
    EXPECT_EQ((*table.FindSlot(column, 0)->cell->border)[Layout::Direction::up].thickness, widths[column]);
}

// In a cell a number moves to the decimal tab stop by itself, so a tab is put in front of it. In
// the text outside the same paragraph stays as it is.
TEST(WordInput, NumbersInCellsStandBelowEachOther) {
  const std::string stop = "<w:tabs><w:tab w:val='decimal' w:pos='700'/></w:tabs>";
  const std::string number = Paragraph(MakeRun("1.5"), stop);
  const auto document = WordFile("<w:tbl><w:tr><w:tc>" + number + "</w:tc></w:tr></w:tbl>" + number).Read();
  EXPECT_EQ(Describe(document->GetBody()), "[[[[\t1.5]]]][1.5]");
}

// A page break within a cell becomes a line break, and outside it becomes a form feed.
TEST(WordInput, PagesDontEndInCells) {
  const std::string content = Paragraph("<w:r><w:t>a</w:t><w:br w:type='page'/><w:t>b</w:t></w:r>");
  const auto document = WordFile("<w:tbl><w:tr><w:tc>" + content + "</w:tc></w:tr></w:tbl>" + content).Read();
  EXPECT_EQ(Describe(document->GetBody()), "[[[[a\nb]]]][a\fb]");
  // A paragraph that has only the break is followed by an empty one.
  const auto ends = WordFile(Paragraph("<w:r><w:br w:type='page'/></w:r>")).Read();
  EXPECT_EQ(Describe(ends->GetBody()), "[\f][]") << "its mark is on the next page";
}

TEST(WordInput, CellsTurnTheirLines) {
  const auto cell = [](const std::string& direction, const std::string& text) {
    return "<w:tc><w:tcPr><w:textDirection w:val='" + direction + "'/></w:tcPr>" + Paragraph(MakeRun(text)) + "</w:tc>";
  };
  // Only the first two cells are turned, so there are two figures. The third cell has its lines
  // the usual way.
  WordFile file(
      "<w:tbl><w:tblGrid><w:gridCol w:w='400'/><w:gridCol w:w='400'/><w:gridCol w:w='400'/></w:tblGrid>"
      "<w:tr><w:trPr><w:trHeight w:val='2000'/></w:trPr>" +
      cell("btLr", "up") + cell("tbRl", "\u5B57") + cell("lrTb", "plain") + "</w:tr></w:tbl>");
  const auto document = file.Read();
  std::vector<const Layout::Figure*> figures;
  // Goes through the whole tree in the order of the document, as the figures lie deep in the
  // cells.
  for (const Layout::Element* at = document.get(); at; at = Layout::NextInTree(*at, *document))
    if (const auto* found = Layout::As<Layout::Figure>(at)) figures.push_back(found);
  ASSERT_EQ(figures.size(), 2u);
  EXPECT_EQ(Describe(*figures[0]), "[[up]]");
  // The lines of a turned cell run along the height of the row: 2000 twentieths are 100 points.
  EXPECT_EQ(figures[0]->size.x, Layout::ToUnits({100}));  // as long as the row is high
  // Text from bottom to top is turned by a quarter to the left.
  EXPECT_NEAR(figures[0]->matrix.GetXAxisAngle(), -std::numbers::pi / 2, 1e-9);
  EXPECT_FALSE(Layout::As<Layout::Box>(figures[0]->First())->is_vertical);
  EXPECT_TRUE(Layout::As<Layout::Box>(figures[1]->First())->is_vertical) << "Chinese letters stand";
}

// Two header rows, then bands. Bands don't change text.
TEST(WordInput, PartsOfTableStylesHaveTheirPlaces) {
  // Each part asks for bold text and has a color whose last byte tells it from the others.
  const auto part = [](const std::string& type, const std::string& fill, const std::string& more = "") {
    return "<w:tblStylePr w:type='" + type + "'><w:rPr><w:b/></w:rPr>" + more + "<w:tcPr><w:shd w:fill='" + fill +
           "'/></w:tcPr></w:tblStylePr>";
  };
  const std::string cell = "<w:tc>" + Paragraph(MakeRun("x")) + "</w:tc>", header = "<w:trPr><w:tblHeader/></w:trPr>";
  const auto row = [&](const std::string& properties) { return "<w:tr>" + properties + cell + cell + "</w:tr>"; };
  // The first row doesn't say that it is a header, but the second does, so both count as first
  // rows.
  const auto document =
      WordFile("<w:tbl><w:tblPr><w:tblStyle w:val='T'/><w:tblLook w:val='04A0'/></w:tblPr>" + row("") + row(header) +
               row("") + row("") + "</w:tbl>" + Paragraph(""))
          .Add("styles", "styles",
               "<w:style w:type='table' w:styleId='T'>" +
                   part("firstRow", "000001", "<w:trPr><w:cantSplit/></w:trPr>") + part("band1Horz", "000002") +
                   part("band2Horz", "000003") + part("nwCell", "000004") + part("news", "000005") + "</w:style>")
          .Read();
  std::string shown;
  for (const auto* one = Layout::AsNode(document->GetBody().First())->First(); one; one = one->Next()) {
    const auto& in_row = *Layout::As<Layout::TableRow>(one);
    for (const auto* each = in_row.First(); each; each = each->Next())
      shown += std::to_string(Layout::As<Layout::TableCell>(each)->background & 0xFF);
    shown += Describe(in_row) + (in_row.keeps_together ? "! " : " ");
  }
  // In both header rows the corner cell has color 4 and the other one color 1, their text is bold
  // and they aren't split. The bands 2 and 3 follow without bold. The type "news" is none that is
  // known, so no 5 appears.
  EXPECT_EQ(shown, "41[[x*]][[x*]]! 41[[x*]][[x*]]! 22[[x]][[x]] 33[[x]][[x]] ");
}

TEST(WordInput, SectionsHaveTheirPagesAndHeaders) {
  const std::string size =
      "<w:sectPr><w:headerReference w:type='default' r:id='rId1'/><w:pgSz w:w='2000' w:h='3000'/></w:sectPr>";
  // The second section refers to a header that isn't there and has a title page.
  const auto document = WordFile(Paragraph(MakeRun("a"), size) + Paragraph(MakeRun("b")) +
                                 "<w:sectPr><w:headerReference w:type='default' r:id='nowhere'/>"
                                 "<w:type w:val='nextPage'/><w:titlePg/></w:sectPr>")
                            .Add("header", "hdr", Paragraph(MakeRun("top")))
                            .Read();
  const auto* first = Layout::As<Layout::Section>(document->First());
  const auto* second = Layout::As<Layout::Section>(document->Last());
  EXPECT_EQ(first->page.width, 4000);
  // Without a size the page is 12240 twentieths wide, which is Letter.
  EXPECT_EQ(second->page.width, 24480);
  // The broken reference leaves the header of the section before in force.
  EXPECT_EQ(Describe(*second->header.other), "[top]");
  // A title page without a header of its own has an empty one, not the general one. Without a
  // title page the pointer is null.
  EXPECT_EQ(Describe(*second->header.first), "");
  EXPECT_EQ(first->header.first, nullptr);
}

TEST(WordInput, SectionsBeginWhereSomebodyCouldTell) {
  // The break is gone if the document has just one section, which is then its first and its last
  // element.
  const auto is_joined = [](const std::string& first, const std::string& second) {
    const auto document = WordFile(Paragraph(MakeRun("a"), "<w:sectPr>" + first + "</w:sectPr>") +
                                   Paragraph(MakeRun("b")) + "<w:sectPr>" + second + "</w:sectPr>")
                              .Read();
    return document->First() == document->Last();
  };
  // Without this type a section begins on a new page, and that is enough to keep the break.
  const std::string below = "<w:type w:val='continuous'/>";
  EXPECT_TRUE(is_joined("", below));
  EXPECT_TRUE(is_joined("<w:pgSz w:w='2000' w:h='3000'/>", below)) << "it needs no paper of its own";
  EXPECT_FALSE(is_joined("", ""));
  // Footnotes that are numbered by section would count differently without the break.
  EXPECT_FALSE(is_joined("", below + "<w:footnotePr><w:numRestart w:val='eachSect'/></w:footnotePr>"));
  EXPECT_FALSE(is_joined("<w:pgNumType w:fmt='upperRoman'/>", below)) << "the next page has a plain number";
}

// One with something to see stays, and so does the last one of a cell.
TEST(WordInput, HiddenParagraphsTakeNoRoom) {
  const std::string hidden = "<w:rPr><w:vanish/></w:rPr>";
  // Both the text and the mark of the paragraph are hidden, so nothing of it is left to see.
  const std::string gone = Paragraph("<w:r>" + hidden + "<w:t>x</w:t></w:r>", hidden);
  const auto document =
      WordFile(Paragraph(MakeRun("a")) + gone + Paragraph(MakeRun("b"), hidden) + Paragraph("") +
               Paragraph(MakeRun("c")) + "<w:tbl><w:tr><w:tc>" + gone + gone + "</w:tc></w:tr></w:tbl>")
          .Read();
  // The mark of b is hidden but its text isn't. It joins the empty paragraph that follows, so only
  // one is left. The cell needs a paragraph, so the last hidden one stays there, empty.
  EXPECT_EQ(Describe(document->GetBody()), "[a][b][c][[[[]]]]");

  // The paragraph goes, but its bookmark moves to the front of the next one.
  const std::string marked = Paragraph("<w:bookmarkStart w:name='m'/>", hidden);
  const auto begins_hidden = WordFile(marked + Paragraph(MakeRun("a"))).Read();
  const auto* const first = Layout::As<Layout::Paragraph>(begins_hidden->GetBody().First());
  ASSERT_TRUE(first && first->First() != first->Last());
  EXPECT_EQ(first->First()->GetKind(), Layout::Kind::anchor) << "links still lead there";
}

TEST(WordInput, ParagraphsThatOnlyEndTheirSectionTakeNoRoom) {
  const std::string section = "<w:sectPr><w:type w:val='continuous'/><w:cols w:num='2'/></w:sectPr>";
  // A paragraph that ends a section has nothing to show, only a bookmark.
  const std::string end = Paragraph("<w:bookmarkStart w:name='m'/>", section), text = Paragraph(MakeRun("a"));
  // The first such paragraph goes, as its section has the a, and so does the one behind the page
  // break. The second is alone in its section, which couldn't exist without it.
  const auto document = WordFile(text + end + end + Paragraph(MakeRun("b"), section) +
                                 Paragraph("<w:r><w:br w:type='page'/></w:r>") + end + text)
                            .Read();
  std::string sections;
  for (const Layout::Element* one = document->First(); one; one = one->Next())
    sections += Describe(*Layout::AsNode(one)) + "|";
  EXPECT_EQ(sections, "[a]|[]|[b]|[\f]|[a]|") << "alone in a section they stay";
  // The bookmark of the paragraph that went now ends the one before it.
  const auto& first = *Layout::AsNode(Layout::AsNode(document->First())->First());
  EXPECT_EQ(first.Last()->GetKind(), Layout::Kind::anchor) << "bookmarks stay";
}

TEST(WordInput, HiddenItemsCount) {
  // With a mark given the item has no text, so that it is hidden as a whole.
  const auto item = [](const std::string& level, const std::string& mark) {
    return Paragraph(mark.empty() ? MakeRun("a") : "",
                     "<w:numPr><w:ilvl w:val='" + level + "'/><w:numId w:val='1'/></w:numPr>" + mark);
  };
  const std::string hidden = "<w:rPr><w:vanish/></w:rPr>";
  // The list has no definition, so its levels have the standard numbers.
  const auto document = WordFile(item("0", "") + item("1", "") + item("0", hidden) + item("1", hidden) + item("1", ""))
                            .Add("numbering", "numbering", "<w:num w:numId='1'/>")
                            .Read();
  const auto* last = Layout::As<Layout::Paragraph>(document->GetBody().Last());
  ASSERT_TRUE(last && last->item);
  // The hidden item of level 0 lets level 1 begin again, and the hidden one of level 1 takes the
  // 1. Counting just the first of them would give 1, just the second 3.
  EXPECT_EQ(Layout::ListMarkers(*document).GetText(*last), "2.") << "below the hidden one, behind another";
}

// The old way states a width for the marker and a gap behind it, here 18 and 6 points. Text has to
// begin at that column, so the separator is a tab although the level asks for nothing behind the
// marker.
TEST(WordInput, OldListsKeepRoomForTheirMarkers) {
  const auto document =
      WordFile(Paragraph(MakeRun("a"), "<w:numPr><w:numId w:val='1'/></w:numPr>"))
          .Add("numbering", "numbering",
               "<w:abstractNum w:abstractNumId='3'><w:lvl w:ilvl='0'><w:suff w:val='nothing'/><w:lvlText w:val='%1'/>"
               "<w:legacy w:legacySpace='120' w:legacyIndent='360'/></w:lvl></w:abstractNum>"
               "<w:num w:numId='1'><w:abstractNumId w:val='3'/></w:num>")
          .Read();
  const Layout::ListLevel& level =
      Layout::As<Layout::Paragraph>(document->GetBody().First())->item->style->GetLevels()[0];
  ASSERT_TRUE(level.marker_room);
  EXPECT_EQ(level.marker_room->column, 18 * 40);
  EXPECT_EQ(level.marker_room->gap, 6 * 40);
  EXPECT_EQ(level.separator, "\t");
}

TEST(WordInput, NotesAndCommentsLeaveTheNumbersOfTheTextAlone) {
  // The note uses the same list as the text, whose level begins anew at 1.
  const std::string item = "<w:numPr><w:numId w:val='1'/></w:numPr>", note = Paragraph(MakeRun("n"), item);
  WordFile file(Paragraph(MakeRun("a") + "<w:r><w:footnoteReference w:id='2'/></w:r>") + Paragraph(MakeRun("b"), item));
  file.Add("numbering", "numbering",
           "<w:abstractNum w:abstractNumId='3'/><w:num w:numId='1'><w:abstractNumId w:val='3'/>"
           "<w:lvlOverride w:ilvl='0'><w:startOverride w:val='1'/></w:lvlOverride></w:num>")
      .Add("footnotes", "footnotes", "<w:footnote w:id='2'>" + note + "</w:footnote>")
      .Add("comments", "comments", "<w:comment w:id='1'>" + note + "</w:comment>");
  file.options.shows_comments = true;
  const auto document = file.Read();
  std::vector<Layout::ListItem> items;
  for (const Layout::Element* at = document.get(); at; at = Layout::NextInTree(*at, *document))
    if (const auto* paragraph = Layout::As<Layout::Paragraph>(at))
      if (paragraph->item) items.push_back(*paragraph->item);
  // One item is in the footnote, which hangs in the first paragraph, and one in the text. Each
  // begins anew in a list of its own, so neither goes on with the numbers of the other.
  ASSERT_EQ(items.size(), 2u);
  EXPECT_TRUE(items[0].restarts && items[1].restarts);
  EXPECT_NE(items[0].list, items[1].list);
}

TEST(WordInput, ListsBeginAnewOnceAtALevelThatAsksForIt) {
  const auto item = [](char level) {
    return Paragraph(MakeRun("a"),
                     std::string("<w:numPr><w:ilvl w:val='") + level + "'/><w:numId w:val='1'/></w:numPr>");
  };
  const auto change = [](char level) {
    return std::string("<w:lvlOverride w:ilvl='") + level + "'><w:startOverride w:val='4'/></w:lvlOverride>";
  };
  // The mark is deleted, and with changes not shown the paragraph goes. It must not use up the new
  // beginning of level 1.
  const std::string removed =
      Paragraph("", "<w:numPr><w:ilvl w:val='1'/><w:numId w:val='1'/></w:numPr><w:rPr><w:del w:id='1'/></w:rPr>");
  WordFile file(removed + item('2') + item('1') + item('1') + item('0'));
  file.Add("numbering", "numbering",
           "<w:abstractNum w:abstractNumId='3'><w:lvl w:ilvl='2'/></w:abstractNum>"
           "<w:num w:numId='1'><w:abstractNumId w:val='3'/>" +
               change('0') + change('1') + "</w:num>");
  file.options.shows_changes = false;
  const auto document = file.Read();
  std::string restarts;
  for (const Layout::Element* at = document->GetBody().First(); at; at = at->Next())
    restarts += Layout::As<Layout::Paragraph>(at)->item->restarts ? '+' : '-';
  // The item of level 2 has no such override. The first one of level 1 begins anew and the second
  // goes on. Level 0 doesn't begin anew either, although it has an override, as the list has done
  // so already.
  EXPECT_EQ(restarts, "-+--");
}

TEST(WordInput, MarkersAreAsTheirLevelSays) {
  const auto document = WordFile(Paragraph(MakeRun("a"), "<w:numPr><w:ilvl w:val='0'/><w:numId w:val='1'/></w:numPr>"))
                            .Add("numbering", "numbering",
                                 "<w:abstractNum w:abstractNumId='3'><w:lvl w:ilvl='0'><w:lvlText w:val='%1 of 5%'/>"
                                 "<w:rPr><w:caps/><w:strike w:val='0'/></w:rPr></w:lvl>"
                                 "</w:abstractNum><w:num w:numId='1'><w:abstractNumId w:val='3'/></w:num>")
                            .Read();
  const Layout::ListLevel& level =
      Layout::As<Layout::Paragraph>(document->GetBody().First())->item->style->GetLevels()[0];
  std::string marker;
  // A piece has the level whose number comes first, or -1 for none, and then the text behind it.
  // So "%1 of 5%" is level 0 with " of 5" and a piece without a number that is just "%".
  for (const auto& piece : level.marker) marker += std::to_string(piece.level) + piece.text;
  EXPECT_EQ(marker, "0 of 5-1%") << "a percent sign without a digit is text";
  EXPECT_EQ(level.style->GetOwnFlags(), uint32_t{Layout::e_all_capitals});
  // The strike is stated as off. Unstated it would be taken from the text.
  EXPECT_TRUE(level.style->GetStatedFlags() & Layout::e_strike) << "the text may be struck through, but not the marker";
}

TEST(WordInput, NotesStandWhereTheyBelong) {
  // The note refers to itself, which must not put it into itself again and again.
  const auto note = [](const std::string& kind, const std::string& text) {
    return "<w:" + kind + "note w:id='2'>" +
           Paragraph("<w:r><w:" + kind + "noteRef/></w:r>" + MakeRun(text) + "<w:r><w:" + kind +
                     "noteReference w:id='2'/></w:r>") +  // to itself
           "</w:" +
           kind + "note>";
  };
  const auto document = WordFile(Paragraph(MakeRun("a") + "<w:r><w:footnoteReference w:id='2'/></w:r>") +
                                 Paragraph(MakeRun("b") + "<w:r><w:endnoteReference w:id='2'/></w:r>" + MakeRun("c") +
                                           "<w:r><w:endnoteReference w:id='2'/></w:r>"))
                            .Add("footnotes", "footnotes", note("foot", "n"))
                            .Add("endnotes", "endnotes", note("end", "m"))
                            .Read();
  // The footnote hangs where it is referred to, with its number as field #4, and the reference to
  // itself leaves nothing. Endnotes are numbered i and stand once at the end, though the text
  // refers to this one twice. Its own paragraph shows its number, its text and the reference to
  // itself.
  EXPECT_EQ(Describe(document->GetBody()), "[a[[#4n]]][bici][imi]");
}

TEST(WordInput, FootnotesHaveFootnotes) {
  const auto refer_to = [](char id) { return std::string("<w:r><w:footnoteReference w:id='") + id + "'/></w:r>"; };
  // The first note refers to the second and that one back to the first, so following them has to
  // stop at a note that is already open.
  const auto document =
      WordFile(Paragraph(MakeRun("a") + refer_to('1')))
          .Add("footnotes", "footnotes",
               "<w:footnote w:id='1'>" + Paragraph(MakeRun("n") + refer_to('2')) +
                   "</w:footnote><w:footnote w:id='2'>" + Paragraph(MakeRun("o") + refer_to('1')) + "</w:footnote>")
          .Read();
  // The note o lies within n, and its reference to n shows nothing.
  EXPECT_EQ(Describe(document->GetBody()), "[a[[n[[o]]]]]");
}

TEST(WordInput, FootnotesHaveEndnotesInTheFormatOfTheSection) {
  // The format of the section beats that of the settings, but the start of 4 from there still
  // holds, so the fourth letter comes first.
  const auto document =
      WordFile(Paragraph(MakeRun("a") + "<w:r><w:footnoteReference w:id='1'/><w:endnoteReference w:id='3'/></w:r>") +
               "<w:sectPr><w:endnotePr><w:numFmt w:val='upperLetter'/></w:endnotePr></w:sectPr>")
          .Add("footnotes", "footnotes",
               "<w:footnote w:id='1'>" + Paragraph(MakeRun("n") + "<w:r><w:endnoteReference w:id='2'/></w:r>") +
                   "</w:footnote>")
          .Add("endnotes", "endnotes",
               "<w:endnote w:id='2'>" + Paragraph("<w:r><w:endnoteRef/></w:r>" + MakeRun("m")) +
                   "</w:endnote><w:endnote w:id='3'>" + Paragraph(MakeRun("o")) + "</w:endnote>")
          .Add("settings", "settings", "<w:endnotePr><w:numFmt w:val='decimal'/><w:numStart w:val='4'/></w:endnotePr>")
          .Read();
  // The endnote in the footnote is met before the one behind it in the text, so it is D and the
  // other E. Only the text of the first asks for its number.
  EXPECT_EQ(Describe(document->GetBody()), "[a[[nD]]E][Dm][o]");
}

TEST(WordInput, EndnotesMayStandAtTheEndOfTheirSection) {
  // Only the first section asks for its notes at its own end.
  const std::string place = "<w:sectPr><w:endnotePr><w:pos w:val='sectEnd'/></w:endnotePr></w:sectPr>";
  const auto refer_to = [](char id) { return std::string("<w:r><w:endnoteReference w:id='") + id + "'/></w:r>"; };
  const auto note = [](const std::string& attributes, const std::string& text) {
    return "<w:endnote " + attributes + ">" + Paragraph(MakeRun(text)) + "</w:endnote>";
  };
  const auto document =
      WordFile(Paragraph(MakeRun("a") + refer_to('1'), place) +
               Paragraph(MakeRun("b") + refer_to('1') + refer_to('2')) + "<w:sectPr/>")
          .Add("endnotes", "endnotes",
               note("w:type='separator' w:id='0'", "-") + note("w:id='1'", "m") + note("w:id='2'", "n"))
          .Read();
  // The number, the line that separates and the note all stay within the first section.
  EXPECT_EQ(Describe(*Layout::AsNode(document->First())), "[ai][-][m]");
  // The b is followed by i and ii. The first note has been shown already, so only n stands here,
  // below a line of its own.
  EXPECT_EQ(Describe(document->GetBody()), "[biii][-][n]");
  // The paragraph before the last one is the line above the note.
  const auto* line = Layout::As<Layout::Paragraph>(document->GetBody().Last()->Previous());
  EXPECT_TRUE(line->style->Get<&ResolvedParagraph::keeps_with_next>()) << "it is never alone on a page";
}

// The notice that Word writes into each document has no text.
TEST(WordInput, NotesThatGoOnHaveANotice) {
  for (const std::string text : {"", "more"}) {
    const auto document =
        WordFile(Paragraph(MakeRun("a") + "<w:r><w:footnoteReference w:id='1'/></w:r>"))
            .Add("footnotes", "footnotes",
                 "<w:footnote w:type='continuationNotice' w:id='0'>" + Paragraph(text.empty() ? "" : MakeRun(text)) +
                     "</w:footnote><w:footnote w:id='1'>" + Paragraph(MakeRun("n")) + "</w:footnote>")
            .Read();
    // A notice without text is left out, so the pointer is null.
    EXPECT_EQ(document->note_notice ? Describe(*document->note_notice) : "", text.empty() ? "" : "[more]");
  }
}

TEST(WordInput, SectionsShareAPage) {
  // The space of 100 twentieths between the columns becomes a gap of 200.
  const std::string columns = "<w:sectPr><w:cols w:num='2' w:space='100'/></w:sectPr>";
  const auto document = WordFile(Paragraph(MakeRun("a"), columns) + Paragraph(MakeRun("b")) +
                                 "<w:sectPr><w:type w:val='continuous'/></w:sectPr>")
                            .Read();
  const auto* first = Layout::As<Layout::Section>(document->First());
  const auto* second = Layout::As<Layout::Section>(document->Last());
  EXPECT_EQ(first->columns.count, 2u);
  EXPECT_EQ(first->columns.gap, 200);
  // The number of columns differs, so the break stays, but the second section begins below the
  // first on the same page.
  EXPECT_EQ(second->start, Layout::Section::Start::below);

  const std::string plain = "<w:sectPr/>";
  // These sections differ only in their header. That is enough for two, and the first must not get
  // the header of the second.
  const auto changed = WordFile(Paragraph(MakeRun("a"), plain) + Paragraph(MakeRun("b")) +
                                "<w:sectPr><w:headerReference w:type='default' r:id='rId1'/>"
                                "<w:type w:val='continuous'/></w:sectPr>")
                           .Add("header", "hdr", Paragraph(MakeRun("top")))
                           .Read();
  EXPECT_EQ(Layout::As<Layout::Section>(changed->First())->header.other, nullptr);
  EXPECT_EQ(Describe(*Layout::As<Layout::Section>(changed->Last())->header.other), "[top]");
}

TEST(WordInput, TextBoxesFloat) {
  // Lengths are in units of drawings, 12700 to a point: the distance is 1 point, the offset 2, the
  // width 10.
  const std::string box =
      "<w:r><w:drawing><wp:anchor distL='12700' behindDoc='1' "
      "xmlns:wp='http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing' "
      "xmlns:a='http://schemas.openxmlformats.org/drawingml/2006/main' "
      "xmlns:wps='http://schemas.microsoft.com/office/word/2010/wordprocessingShape'>"
      "<wp:positionH relativeFrom='page'><wp:align>center</wp:align></wp:positionH>"
      "<wp:positionV relativeFrom='paragraph'><wp:posOffset>25400</wp:posOffset></wp:positionV>"
      "<wp:extent cx='127000' cy='63500'/><wp:wrapTopAndBottom/><a:graphic><a:graphicData><wps:wsp><wps:txbx>"
      "<w:txbxContent>" +
      Paragraph(MakeRun("b")) +
      "</w:txbxContent></wps:txbx></wps:wsp></a:graphicData></a:graphic></wp:anchor></w:drawing></w:r>";
  const auto document = WordFile(Paragraph(MakeRun("a") + box)).Read();
  // Around b are the paragraph, the box and the floating box, which stands in the paragraph with
  // a.
  EXPECT_EQ(Describe(document->GetBody()), "[a[[[b]]]]");
  const auto& floating = *Layout::As<Layout::FloatingBox>(Layout::AsNode(document->GetBody().First())->Last());
  EXPECT_EQ(floating.across.alignment, Layout::Alignment::middle);
  EXPECT_EQ(floating.down.offset, 80);
  EXPECT_EQ(floating.width, 400);
  EXPECT_EQ(floating.distance[Layout::Direction::left], 40);
  EXPECT_TRUE(floating.is_behind_text && floating.wrap == Layout::Wrap::above_and_below);
}

TEST(WordInput, FramesAndOldTextBoxesFloat) {
  const std::string frame =
      "<w:framePr w:w='400' w:wrap='around' w:vAnchor='text' w:hAnchor='margin' w:xAlign='right'/>";
  // An old shape has its place in a style of its own with units, and other lengths in a list where
  // one may be left out.
  const std::string shape =
      "<w:r><w:pict xmlns:v='urn:schemas-microsoft-com:vml'><v:rect fillcolor='#ff0000 [1]' stroked='f' "
      "style='position:absolute;margin-left:2pt;width:10pt;height:5pt'><v:textbox inset='1pt,,3pt' "
      "style='mso-fit-shape-to-text:t'><w:txbxContent>" +
      Paragraph(MakeRun("d")) + "</w:txbxContent></v:textbox></v:rect></w:pict></w:r>";
  const auto document =
      WordFile(Paragraph(MakeRun("a"), frame) + Paragraph(MakeRun("b"), frame) + Paragraph(MakeRun("c") + shape))
          .Read();
  // Two paragraphs in a row with the same frame share one floating box. It stands at the front of
  // the next paragraph, c, while the box of the shape stays where its run is.
  EXPECT_EQ(Describe(document->GetBody()), "[[[a][b]]c[[[d]]]]");
  const Layout::ContentNode& paragraph = *Layout::AsNode(document->GetBody().First());
  const auto& first = *Layout::As<Layout::FloatingBox>(paragraph.First());
  EXPECT_EQ(first.width, 800);
  EXPECT_EQ(first.across.from, Layout::FloatPlace::From::margins);
  EXPECT_EQ(first.across.alignment, Layout::Alignment::end);
  // All the text of the cell has the frame, so the whole table goes into the box with a.
  const std::string cells = "<w:tr><w:tc>" + Paragraph(MakeRun("t"), frame) + "</w:tc></w:tr>";
  const auto table =
      WordFile(Paragraph(MakeRun("a"), frame) + "<w:tbl>" + cells + "</w:tbl>" + Paragraph(MakeRun("b"))).Read();
  EXPECT_EQ(Describe(table->GetBody()), "[[[a][[[[t]]]]]b]") << "tables, too";
  const auto partly = WordFile("<w:tbl><w:tr><w:tc>" + Paragraph(MakeRun("t"), frame) + Paragraph(MakeRun("u")) +
                               "</w:tc></w:tr></w:tbl>" + Paragraph(MakeRun("b")))
                          .Read();
  EXPECT_TRUE(Layout::As<Layout::Table>(partly->GetBody().First())) << "only a paragraph of the cell floats";
  // An exact height needs a box within the floating one, which makes one more pair of brackets.
  const std::string low = "<w:framePr w:h='400' w:hRule='exact'/>";
  const auto cut = WordFile(Paragraph(MakeRun("a"), low) + Paragraph(MakeRun("b"))).Read();
  EXPECT_EQ(Describe(cut->GetBody()), "[[[[a]]]b]") << "in a box of that height";
  const auto foot =
      WordFile(Paragraph(MakeRun("a"), "<w:framePr w:yAlign='bottom'/>") + Paragraph(MakeRun("b"))).Read();
  const auto inside =
      WordFile(Paragraph(MakeRun("a"), "<w:framePr w:yAlign='inline'/>") + Paragraph(MakeRun("b"))).Read();
  EXPECT_EQ(Describe(inside->GetBody()), "[a][b]") << "a frame that its style has, taken back";
  const auto* lowest = Layout::As<Layout::FloatingBox>(Layout::AsNode(foot->GetBody().First())->First());
  EXPECT_EQ(lowest->down.from, Layout::FloatPlace::From::margins) << "where nothing is said";
  const auto& last = *Layout::As<Layout::FloatingBox>(paragraph.Last());
  // A margin of 2 points is the place of the shape.
  EXPECT_EQ(last.across.offset, 80);
  const auto& box = *Layout::As<Layout::Box>(last.First());
  // What follows the color in brackets is ignored.
  EXPECT_EQ(box.background, 0xFFFF0000);
  EXPECT_EQ(box.border.of[0].thickness, 0);
  // The inset gives left and right as 1 and 3 points. The two that it leaves out are 3.6 points,
  // or 144 units.
  EXPECT_EQ(box.padding, (Layout::Sides<Layout::Unit>{{40, 144, 120, 144}}));
}

TEST(WordInput, TakesChunksOfHTMLAndPlainText) {
  const auto chunk = [](const std::string& id) { return "<w:altChunk r:id='" + id + "'/>"; };
  // The ids have to match the order in which the chunks are added below.
  WordFile file(Paragraph(MakeRun("a")) + chunk("rId1") + chunk("rId2") + chunk("rId3") + chunk("rId4") +
                Paragraph(MakeRun("b")));
  file.AddChunk("rId1", "text/html", "<html><body><p>x<b>y</b></p><h1>z</h1></body></html>");
  // The byte E9 alone isn't valid UTF-8, so it is read as the é of the Western code page. The line
  // end stays a line break within one paragraph.
  file.AddChunk("rId2", "text/plain", "1 < 2\r\n\xE9");
  // Nobody can read this type, so it gives the one warning, and the text around it goes on.
  file.AddChunk("rId3", "application/x-tex", "a");
  // A mail with an HTML part: =3D stands for an equals sign, and = at the end of a line joins it
  // with the next.
  file.AddChunk("rId4", "message/rfc822",
                "Content-Type: multipart/related;\r\n\tboundary=\"-x\"\r\n\r\n---x\r\n"
                "Content-Type: text/html\r\nContent-Transfer-Encoding: quoted-printable\r\n\r\n"
                "<p class=3D'a'>from=\r\n a mail</p>\r\n---x--\r\n");
  EXPECT_EQ(Describe(file.Read()->GetBody()), "[a][xy*][z*][1 < 2\né][][from a mail][b]");
  EXPECT_EQ(file.info.warnings.size(), 1u);

  // The inner chunk may lie within the outer one. Reading has to get over it and still show the
  // outer text at the end.
  WordFile nested("<w:altChunk r:id='rId1'><w:altChunk r:id='rId2'/></w:altChunk>");
  nested.AddChunk("rId1", "text/plain", "outer").AddChunk("rId2", "text/html", "<table><tr><td>a</td></tr></table>");
  EXPECT_TRUE(Describe(nested.Read()->GetBody()).ends_with("[outer]"));

  // A chunk within a paragraph, hidden and without content, must not split the text around it.
  WordFile hidden("<w:p><w:altChunk r:id='rId1'><w:pPr><w:rPr><w:vanish/></w:rPr></w:pPr></w:altChunk>" +
                  MakeRun("around") + "</w:p>");
  hidden.AddChunk("rId1", "text/html", "");
  EXPECT_EQ(Describe(hidden.Read()->GetBody()), "[around]");
}

TEST(WordInput, TakesWholeDocumentsAsChunks) {
  const std::string type = "application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml";
  const std::string item = "<w:p><w:pPr><w:numPr><w:ilvl w:val='0'/><w:numId w:val='1'/></w:numPr></w:pPr></w:p>";
  WordFile file(item + "<w:altChunk r:id='rId1'/><w:altChunk r:id='rId2'/>" + Paragraph(MakeRun("c")));
  // The chunk is a whole saved package, not just the XML of its main part. It has a list number 1,
  // as does the document around it.
  file.AddChunk("rId1", type, WordFile(Paragraph(MakeRun("b")) + item).Save());
  file.AddChunk("rId2", "application/rtf", "{\\rtf1 old}");
  const auto document = file.Read();
  EXPECT_EQ(Describe(document->GetBody()), "[][b][][old][c]");
  const auto get_list = [](const Layout::Element* element) {
    return Layout::As<Layout::Paragraph>(element)->item->list;
  };
  const Layout::Element* first = document->GetBody().First();
  // Both paragraphs name list 1, but they come from different documents, so one must not go on
  // counting where the other stopped.
  EXPECT_NE(get_list(first), get_list(first->Next()->Next())) << "each has lists of its own";
}

TEST(WordInput, BookmarksBetweenParagraphsBelongToTheNextOne) {
  const std::string mark = "<w:bookmarkStart w:name='m'/>", text = Paragraph(MakeRun("a"));
  // A bookmark may stand between paragraphs or between a row and its cell, where no text can be.
  // It needs a paragraph to go into.
  for (const std::string& body : {mark + text, "<w:tbl><w:tr>" + mark + "<w:tc>" + text + "</w:tc></w:tr></w:tbl>"}) {
    const auto document = WordFile(body).Read();
    const Layout::Element* at = document.get();
    while (at && at->GetKind() != Layout::Kind::anchor) at = Layout::NextInTree(*at, *document);
    ASSERT_TRUE(at) << body;
    EXPECT_EQ(Layout::As<Layout::Anchor>(at)->name, "m");
  }
}

TEST(WordInput, TextAndBookmarksBetweenRowsStandThere) {
  const std::string mark = "<w:bookmarkStart w:name='m'/>", text = Paragraph(MakeRun("a"));
  const std::string row = "<w:tr><w:tc>" + text + "</w:tc></w:tr>";
  // Counts the cells met up to the first element of that kind. A cell comes before what it holds,
  // so its own is counted too; -1 means that there is no such element.
  const auto count_cells_before = [](const std::string& body, Layout::Kind kind) {
    const auto document = WordFile("<w:tbl>" + body + "</w:tbl>").Read();
    int count = 0;
    for (const Layout::Element* at = document.get(); at; at = Layout::NextInTree(*at, *document)) {
      if (at->GetKind() == kind) return count;
      count += at->GetKind() == Layout::Kind::table_cell;
    }
    return -1;
  };
  // The mark goes into the cell of the second row: that makes two cells, not one.
  EXPECT_EQ(count_cells_before(row + mark + row, Layout::Kind::anchor), 2);
  EXPECT_EQ(count_cells_before(text + "<w:tr/>", Layout::Kind::text_run), 1) << "no row has cells";
}

TEST(WordInput, EmbeddedFontsAreVeiledByTheirKeys) {
  // The font is all zeros, so what comes out is the key itself wherever it was applied.
  std::vector<unsigned char> font(40);
  opc::UnveilFont(font, "{01000000-0000-0000-0000-0000000000fF}");
  std::vector<unsigned char> expected(40);
  // The key goes backwards: its last byte, FF, changes bytes 0 and 16, its first, 01, bytes 15 and
  // 31. The last eight of the 40 bytes stay, as only the first 32 are veiled. The digits of the
  // key may be of either case.
  expected[0] = expected[16] = 0xFF;
  expected[15] = expected[31] = 1;
  EXPECT_EQ(font, expected);
}

TEST(WordInput, DamageCostsItselfOnly) {
  WordFile file(Paragraph(MakeRun("a")));
  // The styles end in the middle of a tag. They are given up with one warning, but the text is
  // read as if there were none.
  const auto document = file.Add("styles", "styles", "<oops").Read();
  EXPECT_EQ(Describe(document->GetBody()), "[a]");
  EXPECT_EQ(file.info.warnings.size(), 1u);
}

}  // namespace
}  // namespace qox::OOXML
