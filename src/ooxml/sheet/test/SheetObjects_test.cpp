/*
 * Checks where drawings, sparklines, headings and older pictures land on the pages of a sheet, and
 * how sheets are skipped. For drawings, the fixture's Place builds a sheet of six rows with the
 * given anchors and draws it into a PlaceReader, which writes down the box of each shape in
 * points. Other tests look at the shapes, rects and sizes that the reader of the SheetFile has
 * gathered. The last one calls SheetInput itself, because there the order of reading and skipping
 * counts.
 */
#include "ooxml/sheet/test/SheetFile.h"

namespace qox::Sheets {
namespace {

using Layout::Unit;

// Where shapes stand on each page, in points
class PlaceReader final : public Layout::iContentHandler {
public:
  void BeginPage(Layout::Vec) override {
    // A page starts from its own corner, whatever moves the page before has left. AddShape writes
    // to the last entry, so a page must begin before any shape comes.
    m_matrix = {};
    pages.emplace_back();
  }
  void MoveBy(Layout::Vec move) override { m_matrix = m_matrix * Matrix2D(1, 0, 0, 1, move.x, move.y); }
  void BeginTransform(const Matrix2D& matrix) override {
    // Saved before the new matrix joins in, so that EndTransform also undoes the moves made
    // inside.
    m_outer.push_back(m_matrix);
    m_matrix = m_matrix * matrix;
  }
  void EndTransform() override {
    m_matrix = m_outer.back();
    m_outer.pop_back();
  }
  void AddShape(const std::shared_ptr<const Layout::Shape>& shape) override {
    double left = 1e9, top = 1e9, right = -1e9, bottom = -1e9;
    // The box is taken from the points after the matrix, so a turned shape gives the upright box
    // around it.
    for (const Layout::Vec point : shape->points) {
      double x = point.x, y = point.y;
      m_matrix.Mult(&x, &y);
      left = std::min(left, x), top = std::min(top, y), right = std::max(right, x), bottom = std::max(bottom, y);
    }
    // 40 units are a point, and rounding hides small differences: 800 units give "20".
    const auto write = [](double units) { return std::to_string(std::lround(units / 40)); };
    pages.back() += (pages.back().empty() ? "" : "; ") + write(left) + "," + write(top) + " " + write(right - left) +
                    "x" + write(bottom - top);
  }

  std::vector<std::string> pages;

private:
  // Leads from the present coordinates to those of the page.
  Matrix2D m_matrix;
  std::vector<Matrix2D> m_outer;
};

std::string MakeCorner(const std::string& name, int row, int right, int down) {
  // Rows count from 0 here, unlike in the r of a row. Offsets are given in points, of which each
  // has 12700 of the drawing's units.
  return "<xdr:" + name + "><xdr:col>0</xdr:col><xdr:colOff>" + std::to_string(right * 12700) +
         "</xdr:colOff><xdr:row>" + std::to_string(row) + "</xdr:row><xdr:rowOff>" + std::to_string(down * 12700) +
         "</xdr:rowOff></xdr:" + name + ">";
}
std::string MakeShape(const std::string& turn = "") {
  // The shape's own place and size are tiny and differ from all anchors, so a result that matches
  // can't have come from them.
  return "<xdr:sp><xdr:nvSpPr><xdr:cNvPr id='7' name='' hidden='0'/></xdr:nvSpPr><xdr:spPr><a:xfrm " + turn +
         "><a:off x='1' y='2'/><a:ext cx='3' cy='4'/></a:xfrm><a:solidFill><a:srgbClr val='FF0000'/></a:solidFill>"
         "</xdr:spPr></xdr:sp>";
}
std::string MakeDrawing(const std::string& anchors) {
  return "<xdr:wsDr xmlns:xdr='http://schemas.openxmlformats.org/drawingml/2006/spreadsheetDrawing' "
         "xmlns:a='http://schemas.openxmlformats.org/drawingml/2006/main'>" +
         anchors + "</xdr:wsDr>";
}

class SheetObjectsTest : public testing::Test {
protected:
  void SetUp() override {
    if (FontSupport::GetInstalledFonts().empty()) GTEST_SKIP() << "no fonts are installed";
    // Without margins the places count from the corner of cell A1.
    file.options.has_sheet_margins = false;
  }
  // Rows are 15 points high, and the third one is hidden.
  std::vector<std::string> Place(const std::string& anchors, const std::string& before = "",
                                 const std::string& behind = "") {
    std::string rows;
    for (int row = 1; row <= 6; ++row)
      rows += "<row r='" + std::to_string(row) + "' ht='15' customHeight='1'" + (row == 3 ? " hidden='1'" : "") +
              "><c><v>" + std::to_string(row) + "</v></c></row>";
    // The sheet names its drawing by the id d, which the next call must use too. That call hangs
    // the part on the last sheet, so the sheet has to be added first.
    file.AddSheet(rows, before + "<cols><col min='1' max='1' width='20'/></cols>", behind + "<drawing r:id='d'/>");
    file.AddToSheet("drawing", "d", MakeDrawing(anchors));
    PlaceReader places;
    file.Draw(places);
    return places.pages;
  }
  SheetFile file;
};

TEST_F(SheetObjectsTest, DrawingsHangOnCells) {
  const std::string size = "<xdr:ext cx='254000' cy='127000'/>";
  const struct {
    // Row 1 starts at 15 points, so 5 more give 20. The hidden row 2 has no height: row 3 starts
    // at 30, and the first shape ends at 35, 15 high. An end inside the hidden row stays at 30
    // whatever its offset, and the offset 99 stops at the end of its row. The shape turned by 90
    // degrees still fills its anchor's box. An ext of 254000 is 20 points. The last two cases show
    // nothing: one isn't printed, and the row 1048576, counted from 0, is one past the end.
    std::string anchor, place;
  } cases[] = {
      {"<xdr:twoCellAnchor>" + MakeCorner("from", 1, 10, 5) + MakeCorner("to", 3, 30, 5) + MakeShape(), "10,20 20x15"},
      {"<xdr:twoCellAnchor>" + MakeCorner("from", 1, 10, 5) + MakeCorner("to", 2, 30, 5) + MakeShape(), "10,20 20x10"},
      {"<xdr:twoCellAnchor>" + MakeCorner("from", 0, 0, 0) + MakeCorner("to", 1, 20, 99) + MakeShape("rot='5400000'"),
       "0,0 20x30"},
      {"<xdr:oneCellAnchor>" + MakeCorner("from", 1, 0, 0) + size + MakeShape(), "0,15 20x10"},
      {"<xdr:absoluteAnchor><xdr:pos x='63500' y='63500'/>" + size + MakeShape(), "5,5 20x10"},
      {"<xdr:oneCellAnchor>" + MakeCorner("from", 1, 0, 0) + size + MakeShape() +
           "<xdr:clientData fPrintsWithSheet='0'/>",
       ""},
      {"<xdr:oneCellAnchor>" + MakeCorner("from", 1048576, 0, 0) + size + MakeShape(), ""}};
  std::string anchors, places;
  for (const auto& [anchor, place] : cases) {
    // Closes the element by its own name: what stands between the first "<" and ">" is repeated
    // behind "</".
    anchors += anchor + "</" + anchor.substr(1, anchor.find('>'));
    if (!place.empty()) places += (places.empty() ? "" : "; ") + place;
  }
  EXPECT_EQ(Place(anchors), std::vector{places});
}

TEST_F(SheetObjectsTest, PagesShowTheirPartsOfDrawings) {
  file.options.cuts_sheets = true;
  const std::string anchor = "<xdr:twoCellAnchor>" + MakeCorner("from", 1, 10, 5) + MakeCorner("to", 4, 30, 5) +
                             MakeShape() + "</xdr:twoCellAnchor>";
  const auto pages = Place(anchor, "", "<rowBreaks><brk id='2'/></rowBreaks>");
  // The shape reaches from 20 to 50 points, and the second page starts at 30. Each page sets the
  // whole shape, so on the second one it begins 10 points above the top.
  EXPECT_EQ(pages, (std::vector<std::string>{"10,20 20x30", "10,-10 20x30"}));
}

TEST_F(SheetObjectsTest, DrawingsMakeSheetsLarger) {
  file.AddSheet("", "<sheetFormatPr defaultRowHeight='15'/>", "<drawing r:id='d'/>");
  file.AddToSheet("drawing", "d",
                  MakeDrawing("<xdr:absoluteAnchor><xdr:pos x='0' y='0'/><xdr:ext cx='127000' cy='1270000'/>" +
                              MakeShape() + "</xdr:absoluteAnchor>"));
  file.Read();
  // The drawing is 100 points high. Six rows of 15 make 90, so it takes a seventh, though the
  // sheet has no cells.
  EXPECT_EQ(file.reader.size.y, 7 * 15 * 40);
}

TEST_F(SheetObjectsTest, SparklinesShowNumbersInTheirCells) {
  file.AddSheet(
      "<row ht='20' customHeight='1'><c><v>1</v></c><c t='str'><v>-</v></c><c><v>3</v></c><c><v>2</v></c></row>", "",
      "<extLst><ext><x14:sparklineGroups xmlns:x14='http://schemas.microsoft.com/office/spreadsheetml/2009/9/main' "
      "xmlns:xm='http://schemas.microsoft.com/office/excel/2006/main'><x14:sparklineGroup type='column'>"
      "<x14:sparklines><x14:sparkline><xm:f>S1!A1:D1</xm:f><xm:sqref>A1</xm:sqref></x14:sparkline></x14:sparklines>"
      "</x14:sparklineGroup></x14:sparklineGroups></ext></extLst>");
  file.Read();
  // Three columns for four cells, as the text in B1 has no number to show. The shapes are
  // therefore 1, 3 and 2, in this order.
  ASSERT_EQ(file.reader.shapes.size(), 3u);
  const auto get_height = [this](size_t i) {
    return file.reader.shapes[i]->points[2].y - file.reader.shapes[i]->points[0].y;
  };
  // Even the smallest number must keep a visible column.
  EXPECT_LT(0, get_height(0));
  EXPECT_LT(get_height(0), get_height(2));
  EXPECT_LT(get_height(2), get_height(1));
  // The largest number takes the height of the row except for 4 points.
  EXPECT_EQ(get_height(1), 20 * 40 - 4 * 40);
}

TEST_F(SheetObjectsTest, RowsAndColumnsMayHaveHeadings) {
  file.AddSheet("<row><c><v>5</v></c><c><v>6</v></c></row><row r='3'><c><v>7</v></c></row>",
                "<cols><col min='2' max='2' width='9' hidden='1'/><col min='3' max='3' width='9'/></cols>",
                "<mergeCells><mergeCell ref='C1:C2'/></mergeCells><printOptions headings='1'/>");
  // B is hidden, so the headings go from A to C and the 6 is missing. Row 2 isn't in the XML but
  // still gets its number.
  EXPECT_EQ(file.Read()[0], "\nAC\n1\n5\n7\n2\n3");
}

// Headers and controls of 2007 have their pictures in a drawing of the older language.
TEST_F(SheetObjectsTest, OldDrawingsHavePictures) {
  file.AddSheet("<row ht='60' customHeight='1'><c><v>1</v></c></row>", "",
                "<headerFooter><oddHeader>&amp;R&amp;G&amp;F</oddHeader></headerFooter><legacyDrawing r:id='v'/>"
                "<legacyDrawingHF r:id='v'/><controls><control shapeId='9'/></controls>");
  // The id ties a shape to its use: RH is the picture on the right of the header, and _x0000_s9
  // belongs to the control with the shapeId 9.
  const auto make_shape = [](const std::string& id, const std::string& width, const std::string& anchor) {
    return "<v:shape id='" + id + "' style='width:" + width + ";height:10pt'><v:imagedata o:relid='p'/>" + anchor +
           "</v:shape>";
  };
  opc::Part& drawing =
      file.AddToSheet("vmlDrawing", "v",
                      "<xml xmlns:v='urn:schemas-microsoft-com:vml' xmlns:o='urn:schemas-microsoft-com:office:office' "
                      "xmlns:x='urn:schemas-microsoft-com:office:excel'>" +
                          make_shape("RH", "20pt", "") +
                          make_shape("_x0000_s9", "99pt",
                                     "<x:ClientData><x:Anchor>0, 4, 0, 8, 0, 24, 0, 40</x:Anchor></x:ClientData>") +
                          "</xml>");
  file.AddToSheet("image", "p", "GIF");
  // The shapes name their picture by a relationship of the drawing, not of the sheet, so the part
  // needs this second one.
  drawing.GetRelationships().Add("/xl/p.xml", "x/image", false, "p");
  // The name that Draw hands to SheetInput stands in for &F.
  EXPECT_NE(file.Read()[0].find("book.xlsx"), std::string::npos);
  // Pictures may arrive as rects or as shapes, so both are gathered, and the set drops repeated
  // sizes.
  std::set<std::pair<Unit, Unit>> sizes;
  for (const Layout::Area& picture : file.reader.rects) sizes.emplace(picture.width, picture.height);
  for (const auto& shape : file.reader.shapes)
    if (shape->picture) sizes.emplace(shape->picture->area.width, shape->picture->area.height);
  // The header's picture has the 20 by 10 points of its style. The control goes by its anchor
  // instead of the 99 points: from 4 to 24 and from 8 to 40 pixels are 20 by 32, at 30 units a
  // pixel.
  EXPECT_EQ(sizes, (std::set<std::pair<Unit, Unit>>{{800, 400}, {600, 960}}));
}

TEST_F(SheetObjectsTest, SheetsMayBeSkipped) {
  file.options.cuts_sheets = true;
  const std::string rows = "<row><c><v>1</v></c><c><v>2</v></c></row><row><c><v>3</v></c></row>";
  file.AddSheet(rows, "", "<rowBreaks><brk id='1'/></rowBreaks>").AddSheet("<row><c><v>1</v></c></row>").AddSheet(rows);
  SheetInput input(file.Open(), file.options, file.info);
  EXPECT_EQ(input.CountNextCells(), 3u);
  // Reads the first of the two pages of S1, up to the break behind row 1.
  input.Read();
  EXPECT_EQ(input.GetSheetName(), "S1");
  EXPECT_EQ(input.CountNextCells(), 1u) << "the first sheet has begun";
  // Drops S2, the next sheet that hasn't begun, and not S1, whose second page is still to come.
  EXPECT_TRUE(input.SkipSheet());
  input.Read();
  EXPECT_EQ(input.GetSheetName(), "S1") << "it goes on";
  EXPECT_EQ(input.CountNextCells(), 3u);
  // S3 was the last one, so nothing is left to read, and Read gives null from here on.
  EXPECT_FALSE(input.SkipSheet());
  EXPECT_EQ(input.CountNextCells(), 0u);
  EXPECT_EQ(input.Read(), nullptr);
}

}  // namespace
}  // namespace qox::Sheets
