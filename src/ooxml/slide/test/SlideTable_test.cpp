/*
 * Checks tables on slides at two levels. The first test asks SlideTableLook directly for the looks
 * of single cells, without making a slide, so styles and their precedence are tested alone. The
 * second reads whole slides and writes the cells of the finished layout table as a string, to show
 * how odd grids and spans are put right. Both run over a list of cases, and a failure names the
 * case or shows its string.
 */
#include "layout/elements/tables/Table.h"
#include "ooxml/slide/tables/BuiltinTableStyles.h"
#include "ooxml/slide/tables/SlideTableLook.h"
#include "ooxml/slide/test/SlideFile.h"

namespace qox::Slides {
namespace {

// Fill, upper and lower line and text of cells in a table of 4 rows and 3 columns
TEST(SlideTable, CellsLookAsTheirStyleSays) {
  constexpr const char* kMedium = "{5C22544A-7EE6-4342-B048-85BDC9FD1C3A}";
  constexpr const char* kTwoAccents = "{0660B408-B3CF-4A94-85FC-2B1E0A45F4A2}";
  constexpr const char* kGrid = "{5940675A-B579-460E-94D1-54222C63F5DA}";
  struct Case {
    const char* style;
    TablePlace place;
    // A fill of 0 isn't compared at all. For the lines and the text, 0 is compared and means that
    // there is none.
    uint32_t fill, top, bottom, text;
    bool is_bold;
  };
  constexpr uint32_t kWhite = 0xFFFFFFFF, kBlack = 0xFF000000, kAccent1 = 0xFF4472C4, kAccent2 = 0xFFED7D31;
  // The first row and column, the last row and the bands are all switched on, so in 4 rows row 0
  // is the first, row 3 the last, and rows 1 and 2 are bands of different tints. The unknown style
  // still gets black lines, but states no color for its text.
  const Case cases[] = {
      {kMedium, {0, 1, 0, 1}, kAccent1, kWhite, kWhite, kWhite, true},  // the first row
      {kMedium, {1, 0, 1, 0}, kAccent1, kWhite, kWhite, kWhite, true},  // the first column
      {kMedium, {1, 1, 1, 1}, 0xFFD9E2F3, kWhite, kWhite, kBlack, false},
      {kMedium, {2, 1, 2, 1}, 0xFFEDF2F9, kWhite, kWhite, kBlack, false},
      {kTwoAccents, {0, 1, 0, 1}, kAccent2, 0, 0, kWhite, true},
      {kTwoAccents, {3, 1, 3, 1}, 0, kBlack, 0, kBlack, true},  // the last row keeps its upper line
      {kGrid, {1, 1, 1, 1}, 0, kBlack, kBlack, kBlack, false},
      {"{unknown}", {1, 1, 1, 1}, 0, kBlack, kBlack, 0, false},
  };
  const OOXML::FlowTheme theme;
  opc::Package package;
  opc::Part& part = package.AddPart("/table.xml", "", opc::PartConflict::fail);
  // The one part is written anew for each case, and the look is made only after that, from the new
  // content.
  for (const Case& one : cases) {
    const std::string xml = std::string(
                                "<a:tblPr xmlns:a='http://schemas.openxmlformats.org/drawingml/2006/main' firstRow='1' "
                                "firstCol='1' lastRow='1' bandRow='1'><a:tableStyleId>") +
                            one.style + "</a:tableStyleId></a:tblPr>";
    part.SetData(ByteSpan({xml.begin(), xml.end()}));
    SlideTableLook look(part.Content().Root().First(), part, {}, {theme}, 4, 3);
    const CellLook& cell = look.Get(one.place);
    const std::string name = std::string(one.style) + std::to_string(one.place.row) + std::to_string(one.place.column);
    if (one.fill) {
      EXPECT_EQ(cell.background, one.fill) << name;
    }
    EXPECT_EQ(cell.border[Layout::Direction::up].color, one.top) << name;
    EXPECT_EQ(cell.border[Layout::Direction::down].color, one.bottom) << name;
    // The fill may be a color of the theme, so it is resolved with the same theme that the look
    // was given.
    EXPECT_EQ(cell.text.fill ? GetPlainColor(*cell.text.fill, {theme}) : 0, one.text) << name;
    EXPECT_EQ(cell.text.bold.value_or(false), one.is_bold) << name;
  }
}

// Cells beyond the grid go, spans end with it, and what lies below another cell isn't seen.
TEST(SlideTable, OddGridsKeepTheirCells) {
  // The attributes state spans, or that the cell is covered by one beside or above it.
  const auto cell = [](const std::string& text, const std::string& attributes = "") {
    return "<a:tc " + attributes + "><a:txBody><a:p><a:r><a:t>" + text + "</a:t></a:r></a:p></a:txBody></a:tc>";
  };
  // Each cell is written as its text, its column span, its row span and a blank, and each row ends
  // with a bar. "a22 ||" is thus one cell over two columns and two rows, then a row without cells
  // of its own.
  struct Case {
    std::string table, cells;  // text, columns, rows
  };
  const std::string grid = "<a:tblGrid><a:gridCol w='127000'/><a:gridCol w='127000'/></a:tblGrid>";
  // In the first case "c" has no third column and goes, while the short second row is filled up
  // with an empty cell, "11". In the second the huge spans are cut to the 2 by 2 grid, and the
  // covered cells vanish. In the third there is no grid, so the cells themselves make the two
  // columns.
  const Case cases[] = {
      {grid + "<a:tr>" + cell("a") + cell("b") + cell("c") + "</a:tr><a:tr>" + cell("d") + "</a:tr>",
       "a11 b11 |d11 11 |"},
      {grid + "<a:tr>" + cell("a", "gridSpan='2000000000' rowSpan='9'") + cell("b") + "</a:tr><a:tr>" +
           cell("c", "vMerge='1'") + cell("d", "hMerge='1' vMerge='1'") + "</a:tr>",
       "a22 ||"},
      {"<a:tr>" + cell("a") + cell("b") + "</a:tr>", "a11 b11 |"},
  };
  for (const Case& one : cases) {
    SlideFile file;
    file.layout = file.master = MakeTree("");
    // The frame is 254000 EMU wide, 20 points, which is the sum of the two columns of 127000.
    file.Add(
        MakeTree("<p:graphicFrame><p:xfrm><a:off x='0' y='0'/><a:ext cx='254000' cy='254000'/></p:xfrm><a:graphic>"
                 "<a:graphicData><a:tbl>" +
                 one.table + "</a:tbl></a:graphicData></a:graphic></p:graphicFrame>"));
    const auto pages = file.Read();
    const Layout::Element* table = Layout::AsNode(pages.front()->GetBody().First())->Last();
    // Goes down by first children until a table is met, and ends with null if there is none, which
    // the check below reports.
    while (table && !Layout::As<Layout::Table>(table))
      table = Layout::AsNode(table) ? Layout::AsNode(table)->First() : nullptr;
    ASSERT_NE(table, nullptr) << one.table;
    std::string cells;
    for (const Layout::Element* row = Layout::AsNode(table)->First(); row; row = row->Next()) {
      for (const Layout::Element* each = Layout::AsNode(row)->First(); each; each = each->Next()) {
        const Layout::Element* inner = each;
        while (Layout::AsNode(inner) && Layout::AsNode(inner)->First()) inner = Layout::AsNode(inner)->First();
        const auto* run = Layout::As<Layout::TextRun>(inner);
        const auto& made = *Layout::As<Layout::TableCell>(each);
        cells +=
            (run ? run->text : "") + std::to_string(made.GetColumnSpan()) + std::to_string(made.GetRowSpan()) + " ";
      }
      cells += '|';
    }
    EXPECT_EQ(cells, one.cells);
  }
}

}  // namespace
}  // namespace qox::Slides
