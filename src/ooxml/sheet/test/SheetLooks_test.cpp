/*
 * Checks which look a cell ends up with when table styles and conditional rules join its own
 * format. A SheetFile supplies the workbook, OpenSheet reads its first sheet and builds the
 * SheetLooks, and the tests then ask for single cells by place. Colour scales, bars and icons are
 * asked from the rules that SheetLooks holds. No page is drawn, so these tests need no check for
 * installed fonts.
 */
#include "ooxml/sheet/tables/SheetLooks.h"

#include "io/schema/office/Tokens.h"
#include "ooxml/sheet/test/SheetFile.h"

namespace qox::Sheets {
namespace {

// Opens a workbook and keeps what the looks are made from. The sheet is read through the workbook,
// and the looks take both, so the members must stay declared in this order.
struct OpenSheet {
  explicit OpenSheet(SheetFile& file)
      : workbook(file.Open(), file.options, file.info),
        sheet(workbook.Read(workbook.GetSheets().front(), file.info)),
        looks(workbook, sheet, file.info) {}

  const CellLook& GetLook(StringRef place) {
    // The place must be a valid one, since the result is used unchecked. A place without a cell is
    // asked for with format 0, which is how places inside a table but absent from the XML get a
    // look.
    const CellPlace at = *ParsePlace(place);
    const Cell* cell = sheet.cells->At(at);
    return looks.Get(at, 0, cell ? cell->format : 0);
  }

  Workbook workbook;
  Worksheet sheet;
  SheetLooks looks;
};

// A row of numbers each, from A1 on
std::string MakeRows(const std::vector<std::vector<std::string>>& values) {
  std::string rows;
  for (const auto& row : values) {
    rows += "<row>";
    // A value is its type, a colon and its content: "n:5" becomes a cell of type n with 5. Just
    // the first colon splits. An empty string makes a cell without a value, which still takes up
    // its column, because the cells are placed by their order alone.
    for (const std::string& value : row)
      rows += value.empty() ? "<c/>"
                            : "<c t='" + value.substr(0, value.find(':')) + "'><v>" +
                                  value.substr(value.find(':') + 1) + "</v></c>";
    rows += "</row>";
  }
  return rows;
}

TEST(TableStyles, UsualOnesAreAllThereAndReadable) {
  SheetFile file;
  file.AddSheet("");
  Workbook workbook(file.Open(), file.options, file.info);
  // How many styles of each kind must be there, numbered from 1 without a gap. The workbook
  // defines none itself, so they are found among the usual ones.
  constexpr std::pair<const char*, int> kKinds[] = {{"TableStyleLight", 21},  {"TableStyleMedium", 28},
                                                    {"TableStyleDark", 11},   {"PivotStyleLight", 28},
                                                    {"PivotStyleMedium", 28}, {"PivotStyleDark", 28}};
  for (const auto& [kind, count] : kKinds) {
    for (int number = 1; number <= count; ++number) {
      const std::string name = kind + std::to_string(number);
      const auto style = FindTableStyle(workbook, name);
      ASSERT_TRUE(style) << name;
      // Text in the colour of its own fill couldn't be read. Elements without a look or a fill
      // pass.
      for (const TableStyle::Element& element : style->elements)
        EXPECT_FALSE(element.look && element.look->look.fill &&
                     element.look->look.text.color == element.look->look.fill->color)
            << name;
    }
    // One number past the end, and below a name without any number, must find nothing.
    EXPECT_FALSE(FindTableStyle(workbook, kind + std::to_string(count + 1)));
  }
  EXPECT_FALSE(FindTableStyle(workbook, "TableStyle"));
}

TEST(SheetLooks, TablesLayTheirStyleBelowCells) {
  // kLight is the accent made 80 percent lighter: each channel goes that far towards 255, so 0x80
  // = 128 becomes 128 + 0.8 * 127, about 230 = 0xE6, and 0x00 becomes 204 = 0xCC.
  constexpr uint32_t kAccent = 0xFF804000, kLight = 0xFFE6D9CC, kRed = 0xFFFF0000;
  SheetFile file;
  file.AddTheme("<a:accent1><a:srgbClr val='804000'/></a:accent1>")
      .AddStyles(
          "<fonts><font><color theme='1'/></font><font><b/><color theme='1'/></font></fonts>"
          "<fills><fill/><fill><patternFill patternType='solid'><fgColor rgb='FFFF0000'/></patternFill></fill></fills>"
          "<cellXfs><xf/><xf fontId='1' fillId='1'/></cellXfs>")
      .AddSheet("<row r='1'><c r='B1'/><c r='C1' s='1'/></row><row r='9'><c r='D9'/></row>")
      .AddTable("table",
                "<table name='T' ref='B1:C5' totalsRowShown='1'><tableColumns><tableColumn name='a'/></tableColumns>"
                "<tableStyleInfo name='TableStyleMedium2' showRowStripes='1'/></table>");
  OpenSheet sheet(file);
  EXPECT_EQ(sheet.GetLook("B1").fill->color, kAccent);
  EXPECT_EQ(sheet.GetLook("B1").text.color, 0xFFFFFFFF);
  // C1 has a format of its own: its red fill beats the style's. Its font merely repeats the theme
  // colour of the default font, which doesn't count as a choice, so the white of the header stays.
  EXPECT_EQ(sheet.GetLook("C1").fill->color, kRed) << "the cell's own";
  EXPECT_EQ(sheet.GetLook("C1").text.color, 0xFFFFFFFF) << "nobody chose black";
  // The stripes start below the header: row 2 is filled, 3 is not, 4 is, 5 is not. Row 5 is plain
  // data, because totalsRowShown alone makes no row of totals.
  EXPECT_EQ(sheet.GetLook("B2").fill->color, kLight);
  EXPECT_FALSE(sheet.GetLook("B3").fill);
  EXPECT_FALSE(sheet.GetLook("B5").fill) << "there are no totals any more";
  EXPECT_TRUE(sheet.GetLook("B2").left->IsVisible());
  EXPECT_FALSE(sheet.GetLook("C2").left) << "lines stand around the table and between its rows";
  EXPECT_TRUE(sheet.GetLook("C3").top->IsVisible());
  EXPECT_FALSE(sheet.GetLook("D2").fill);
}

class CellRulesTest : public testing::Test {
protected:
  // The cells of A1:B4 that the rule formats, such as "A1 B3"
  std::string Hit(const std::string& rule) {
    // Each call builds a workbook of its own, so a rule can't meet those of other cases. Column A
    // has 1, 5, 9 and 5; column B has two texts, an error and a blank. A rule that applies makes
    // the cell bold.
    SheetFile file;
    file.AddStyles("<dxfs><dxf><font><b/></font></dxf></dxfs>")
        .AddTexts("<si><t>Apple</t></si><si><t>apple pie</t></si>")
        .AddSheet(MakeRows({{"n:1", "s:0"}, {"n:5", "s:1"}, {"n:9", "e:#N/A"}, {"n:5", ""}}), {},
                  "<conditionalFormatting sqref='A1:A4 B1:B4'>" + rule + "</conditionalFormatting>");
    OpenSheet sheet(file);
    std::string hit;
    // Column by column, so expected strings must name all cells of A before those of B.
    for (const char* place : {"A1", "A2", "A3", "A4", "B1", "B2", "B3", "B4"})
      if (sheet.GetLook(place).text.is_bold) hit += (hit.empty() ? "" : " ") + std::string(place);
    return hit;
  }
};

// The average of A is 5, so just 9 is above it, and also above it by one standard deviation, about
// 3.3. The second largest number is 5, which two cells share, so rank 2 hits three. Ten percent of
// four numbers is less than one, yet one cell is hit. The limits 6 and 1 of "between" work in
// either order. Texts count as greater than numbers, and blanks are neither unique nor duplicate.
TEST_F(CellRulesTest, RulesHitTheirCells) {
  struct {
    const char *type, *content, *hit;
  } const cases[] = {
      {"cellIs' operator='greaterThan", "<formula>4</formula>", "A2 A3 A4 B1 B2"},
      {"cellIs' operator='between", "<formula>6</formula><formula>$A$1</formula>", "A1 A2 A4"},
      {"expression", "<formula>AND(A1>4,A1&lt;9)</formula>", "A2 A4"},
      {"expression", "<formula>MOD(ROW(),2)</formula>", "A1 A3 B1 B3"},
      {"containsText' text='PIE", "", "B2"},
      {"beginsWith' text='app", "", "B1 B2"},
      {"notContainsText' text='a", "", "A1 A2 A3 A4 B4"},
      {"containsBlanks", "", "B4"},
      {"containsErrors", "", "B3"},
      {"duplicateValues", "", "A2 A4"},
      {"uniqueValues", "", "A1 A3 B1 B2 B3"},
      {"top10' rank='2", "", "A2 A3 A4"},
      {"top10' bottom='1' percent='1' rank='10", "", "A1"},
      {"aboveAverage", "", "A3"},
      {"aboveAverage' aboveAverage='0' equalAverage='1", "", "A1 A2 A4"},
      {"aboveAverage' stdDev='1", "", "A3"},
      {"timePeriod' timePeriod='today", "", ""},
  };
  // The type is put between quotes, so a case can close them and add attributes: "top10' rank='2"
  // leaves the last quote to the text here.
  for (const auto& [type, content, hit] : cases)
    EXPECT_EQ(Hit("<cfRule type='" + std::string(type) + "' dxfId='0' priority='1'>" + content + "</cfRule>"), hit)
        << type;
}

TEST(CellRules, ImportantOnesStopTheOthers) {
  SheetFile file;
  const auto rule = [](int priority, const char* more, int look, const char* formula) {
    return "<cfRule type='expression' priority='" + std::to_string(priority) + "' dxfId='" + std::to_string(look) +
           "'" + more + "><formula>" + formula + "</formula></cfRule>";
  };
  // Rule 1 of the first range is written behind rule 2, so the priority must decide and not the
  // order. Its formula moves with the cell: it holds in A1 and stops the italics there, but in A2
  // it asks whether 2 = 1. A2 gets its bold blue from the second range, and the italics of rule 2
  // join in, since the rule on top says nothing about them.
  file.AddStyles(
          "<dxfs><dxf><font><b/><color rgb='FF0000FF'/></font></dxf><dxf><font><i/><color rgb='FFFF0000'/></font>"
          "</dxf></dxfs>")
      .AddSheet(MakeRows({{"n:1"}, {"n:2"}}), {},
                "<conditionalFormatting sqref='A1:A2'>" + rule(2, "", 1, "TRUE") + "<cfRule priority='3'/>" +
                    rule(1, " stopIfTrue='1'", 0, "A1=1") +
                    "</conditionalFormatting><conditionalFormatting sqref='A2'>" + rule(1, "", 0, "TRUE") +
                    "</conditionalFormatting>");
  OpenSheet sheet(file);
  EXPECT_FALSE(sheet.GetLook("A1").text.is_italic);
  EXPECT_TRUE(sheet.GetLook("A2").text.is_italic);
  EXPECT_EQ(sheet.GetLook("A2").text.color, 0xFF0000FF) << "the first rule lies on top";
  EXPECT_EQ(file.info.warnings.size(), 1u) << "one rule has no type";
}

TEST(CellRules, ColoursBarsAndIconsFollowTheValues) {
  SheetFile file;
  file.AddSheet(
      MakeRows({{"n:0", "n:-5", "n:0"}, {"n:5", "n:5", "n:50"}, {"n:10", "n:0", "n:100"}, {"n:nan"}}), {},
      "<conditionalFormatting sqref='A1:A4'><cfRule type='colorScale' priority='1'><colorScale><cfvo type='min'/>"
      "<cfvo type='max'/><color rgb='FFFF0000'/><color rgb='FF00FF00'/></colorScale></cfRule></conditionalFormatting>"
      "<conditionalFormatting sqref='B1:B3'><cfRule type='dataBar' priority='2'><dataBar showValue='0'>"
      "<cfvo type='min'/><cfvo type='max'/><color rgb='FF638EC6'/></dataBar></cfRule></conditionalFormatting>"
      "<conditionalFormatting sqref='C1:C3'><cfRule type='iconSet' priority='3'><iconSet iconSet='3Arrows'>"
      "<cfvo type='percent' val='0'/><cfvo type='percent' val='33'/><cfvo type='percent' val='67'/></iconSet></cfRule>"
      "</conditionalFormatting>");
  OpenSheet sheet(file);
  const CellRules& rules = sheet.looks.GetRules();
  // Finds nothing as a null pointer, so this is for cells that a rule surely reaches; A4 is asked
  // for directly below.
  const auto find = [&rules](StringRef place) { return *rules.Find(*ParsePlace(place)); };
  EXPECT_EQ(find("A1").fill, 0xFFFF0000);
  // 5 lies halfway between 0 and 10, and half of 255, cut to 127, is 0x7F for both red and green.
  // The nan in A4 must not disturb the two ends.
  EXPECT_EQ(find("A2").fill, 0xFF7F7F00);
  EXPECT_EQ(find("A3").fill, 0xFF00FF00);
  EXPECT_EQ(rules.Find({4, 1}), nullptr) << "it isn't a number";
  // The values run from -5 to 5, so zero is in the middle of the cell. Lengths are parts of the
  // cell's width, and negative ones go left from the axis.
  EXPECT_FLOAT_EQ(rules.GetBar(find("B1")).axis, 0.5);
  EXPECT_FLOAT_EQ(find("B1").length, -0.5);
  EXPECT_FLOAT_EQ(find("B2").length, 0.5);
  EXPECT_TRUE(find("B2").hides_value);
  // The limits are 0, 33 and 67 percent of the way from 0 to 100, so 0 gets the first icon and 50
  // the second.
  EXPECT_EQ(find("C1").icon.index, 0u);
  EXPECT_EQ(find("C2").icon.index, 1u);
  EXPECT_EQ(find("C3").icon.set, XML::tok::_3Arrows);
}

}  // namespace
}  // namespace qox::Sheets
