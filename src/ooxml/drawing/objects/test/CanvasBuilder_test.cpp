/*
 * Draws small slides through ReadDrawingObject and DrawObject and checks the elements that land on
 * the canvas. DrawTree wraps the given XML in a slide and draws it with a Host that stands for the
 * document and puts simple marks where charts and formulas belong. Lengths in the XML are EMU and
 * those on the canvas are units, 40 to a point, so 12700 EMU make 40 units. The canvas of a test
 * keeps what earlier calls of DrawTree have drawn.
 */
#include "ooxml/drawing/objects/CanvasBuilder.h"

#include <gtest/gtest.h>

#include "base/values/Point.h"
#include "layout/elements/Paragraph.h"
#include "ooxml/drawing/paint/FlowTheme.h"

namespace qox::OOXML {
namespace {

using Layout::As;
using Layout::ResolvedFormat;

// Its theme is a default one, so fonts and colours that a test doesn't state come from the
// defaults of FlowTheme.
class Host final : public iDrawingHost {
public:
  ColorContext GetColors() const override { return {m_theme}; }
  Layout::FlowDocument& GetDocument() const override { return m_document; }
  void BuildWordText(const DrawingObject&, const WordTextLook&, Layout::Box&) const override {}
  void DrawChart(const DrawingObject& chart, Layout::Canvas& into) const override {
    EXPECT_EQ(chart.chart, "rId7");
    // The figure takes the size of the canvas it is given, which lets a test read off how large
    // the chart was to be.
    into.Add<Layout::Figure>().size = into.size;
  }
  void AddFormula(const XML::Node&, const ResolvedFormat&, Layout::Paragraph& into) const override {
    // One run for each call, so the runs in a paragraph count the formulas.
    into.Add<Layout::TextRun>("formula", into.style);
  }

private:
  FlowTheme m_theme;
  // Mutable because GetDocument is const but hands out a document that can be changed.
  mutable Layout::FlowDocument m_document;
};

class CanvasBuilderTest : public testing::Test {
protected:
  // The tree of shapes of a slide, where it is stretched to this size.
  void DrawTree(const std::string& shapes, Layout::Vec size) {
    const std::string text =
        "<p:sld xmlns:p='http://schemas.openxmlformats.org/presentationml/2006/main' "
        "xmlns:a='http://schemas.openxmlformats.org/drawingml/2006/main'><p:cSld><p:spTree>" +
        shapes + "</p:spTree></p:cSld></p:sld>";
    // A test may draw more than once, and each slide replaces the one before under the same name.
    opc::Part& part = package.AddPart("/slide.xml", "", opc::PartConflict::replace_existing);
    part.SetData(ByteSpan({text.begin(), text.end()}));
    // The three steps lead through p:sld and p:cSld to p:spTree, which is read as a group.
    const auto object = ReadDrawingObject(*part.Content().Root().First()->First()->First(), part);
    // A failure here leaves only DrawTree, and the test itself goes on with whatever the canvas
    // holds.
    ASSERT_TRUE(object);
    DrawObject(*object, {0, 0, size.x, size.y}, host, canvas);
  }

  // Kept in the fixture so that the slide's part is still there when a test looks at the canvas.
  opc::Package package;
  Host host;
  Layout::Canvas canvas{{}};
};

const std::string kRectangle = "<a:prstGeom prst='rect'/><a:solidFill><a:srgbClr val='FF0000'/></a:solidFill>";

// The group stretches its members by 400 / 200 = 2 across and by 200 / 200 = 1 down. The member is
// 100 by 40 units but lies on its side, so its height of 40 is what doubles.
TEST_F(CanvasBuilderTest, GroupsHandTheirPlaceDown) {
  // In units: the group is 400 wide and 200 high and counts 200 by 200. It is turned a quarter, its member, too.
  DrawTree(
      "<p:grpSpPr><a:xfrm rot='5400000'><a:chOff x='63500' y='0'/><a:chExt cx='63500' cy='63500'/></a:xfrm></p:grpSpPr>"
      "<p:sp><p:spPr><a:xfrm rot='5400000' flipH='1'><a:off x='63500' y='0'/><a:ext cx='31750' cy='12700'/></a:xfrm>" +
          kRectangle + "</p:spPr></p:sp>",
      {400, 200});
  const auto* figure = As<Layout::Figure>(canvas.First());
  ASSERT_NE(figure, nullptr);
  EXPECT_EQ(figure->size, (Layout::Vec{100, 80}));  // what lies on its side is stretched as it is seen
  ASSERT_EQ(figure->shapes.size(), 1u);
  EXPECT_EQ(figure->shapes[0]->fill, 0xFFFF0000);
  // Its middle is at (100, 20) in the group, which turns about (200, 100).
  const std::pair<Point, Point> places[] = {{{50, 40}, {280, 0}}, {{0, 40}, {230, 0}}};
  // The figure's middle (50, 40) comes to (100, 20), which is (-100, -80) from the group's middle.
  // A quarter turn makes that (80, -100), hence (280, 0). The second point lies 50 to the left of
  // the middle. The flip puts it 50 to the right, and the two quarter turns bring it back to the
  // left, hence (230, 0).
  for (auto [from, to] : places) {
    figure->matrix.Mult(&from.x, &from.y);
    EXPECT_NEAR(from.x, to.x, 1e-6);
    EXPECT_NEAR(from.y, to.y, 1e-6);
  }
}

// With rotWithShape='0' and an angle of 0 the colours run to the right on the page, however the
// shape is turned or flipped.
TEST_F(CanvasBuilderTest, GradientsMayStayAsTheyAreWhenShapesTurn) {
  for (const std::string flips : {"", "flipH='1'", "flipV='1'", "flipH='1' flipV='1'"}) {
    DrawTree(
        "<p:sp><p:spPr><a:xfrm rot='5400000' " + flips +
            "><a:off x='0' y='0'/><a:ext cx='63500' cy='63500'/></a:xfrm><a:prstGeom prst='rect'/>"
            "<a:gradFill rotWithShape='0'><a:gsLst><a:gs pos='0'><a:srgbClr val='FF0000'/></a:gs><a:gs pos='100000'>"
            "<a:srgbClr val='0000FF'/></a:gs></a:gsLst><a:lin ang='0'/></a:gradFill></p:spPr></p:sp>",
        {200, 200});
    // Each round adds to the same canvas, so the newest figure is the last.
    const auto& figure = *As<Layout::Figure>(canvas.Last());
    const Layout::Vec direction = figure.shapes.at(0)->fill_gradient->direction;
    const Matrix2D& m = figure.matrix;
    // Only the four linear parts of the matrix count, because a direction has no place. The shape
    // is 200 units wide, so a gradient across it is well above 100.
    EXPECT_GT(direction.x * m.m_a + direction.y * m.m_c, 100) << flips;  // to the right, as seen on the page
    EXPECT_NEAR(direction.x * m.m_b + direction.y * m.m_d, 0, 1) << flips;
  }
}

// The group counts 200 by 100 and is drawn 400 by 100, so the chart's x of 50 becomes 100 and its
// width of 100 becomes 200, while y and height stay. These lengths are far below one unit, so they
// must be stretched before they are rounded.
TEST_F(CanvasBuilderTest, GroupsMayHoldCharts) {
  DrawTree(
      "<p:grpSpPr><a:xfrm><a:chOff x='0' y='0'/><a:chExt cx='200' "
      "cy='100'/></a:xfrm></p:grpSpPr><p:graphicFrame><p:xfrm>"
      "<a:off x='50' y='10'/><a:ext cx='100' cy='80'/></p:xfrm><a:graphic><a:graphicData>"
      "<c:chart xmlns:c='http://schemas.openxmlformats.org/drawingml/2006/chart' r:id='rId7' "
      "xmlns:r='http://schemas.openxmlformats.org/officeDocument/2006/relationships'/></a:graphicData></a:graphic>"
      "</p:graphicFrame>",
      {400, 100});
  const auto* figure = As<Layout::Figure>(canvas.First());
  ASSERT_NE(figure, nullptr);
  EXPECT_EQ(figure->size, (Layout::Vec{200, 80}));
  EXPECT_NEAR(figure->matrix.m_h, 100, 1e-6);
  EXPECT_NEAR(figure->matrix.m_v, 10, 1e-6);
}

TEST_F(CanvasBuilderTest, TextHasTheFontsOfItsScriptsAndItsLists) {
  // Each run names one font for Latin and one for East Asian text, so the font of a built run
  // tells how its script was judged.
  const auto paragraph = [](const std::string& properties, const std::string& text) {
    return "<a:p><a:pPr>" + properties +
           "</a:pPr><a:r><a:rPr lang='de-DE'><a:latin typeface='L'/><a:ea typeface='E'/>" + "</a:rPr><a:t>" + text +
           "</a:t></a:r></a:p>";
  };
  const std::string number = "<a:buAutoNum type='arabicPeriod'/>";
  DrawTree("<p:sp><p:spPr>" + kRectangle +
               "</p:spPr><p:txBody><a:bodyPr anchor='ctr' lIns='0'/><a:lstStyle><a:lvl1pPr "
               "algn='ctr'><a:defRPr sz='1000'/></a:lvl1pPr></a:lstStyle>" +
               paragraph("", "Äpfel³ 日本") + paragraph(number, "a") + paragraph(number, "b") +
               paragraph("<a:buAutoNum type='alphaLcParenR'/>", "c") + "</p:txBody></p:sp>",
           {4000, 4000});
  // The text is a box inside the figure of its shape.
  const auto* figure = As<Layout::Figure>(canvas.Last());
  const auto* box = figure ? As<Layout::Box>(figure->First()) : nullptr;
  ASSERT_NE(box, nullptr);
  EXPECT_EQ(box->padding.of[0], 0);
  EXPECT_EQ(box->down, Layout::Alignment::middle);

  std::string runs;
  std::vector<uint32_t> lists;
  for (const Layout::Element* child = box->First(); child; child = child->Next()) {
    const auto& built = *As<Layout::Paragraph>(child);
    EXPECT_EQ(built.style->Get<&Layout::ResolvedParagraph::justification>(), Layout::Justification::center);
    // 0 stands for a paragraph that is in no list.
    lists.push_back(built.item ? built.item->list : 0);
    for (const Layout::Element* run = built.First(); run; run = run->Next()) {
      const auto& text = *As<Layout::TextRun>(run);
      runs += text.style->Get<&ResolvedFormat::font>() + ":" + text.text + " ";
      // The list style of the text body says 1000, which is 10 points or 400 units.
      EXPECT_EQ(text.style->Get<&ResolvedFormat::size>(), 400);
    }
  }
  // The first text is split where the script changes. Its space stays with the Latin run, and the
  // loop adds another one after each run, hence two in a row.
  EXPECT_EQ(runs, "L:Äpfel³  E:日本 L:a L:b L:c ");
  // Neighbours with the same kind of number share a list, and another kind begins a new one.
  EXPECT_EQ(lists, (std::vector<uint32_t>{0, 1, 1, 2}));
}

// The run names no font and the style asks for the major one, so the heading font of the default
// theme must come out.
TEST_F(CanvasBuilderTest, StylesChooseTheFontOfHeadings) {
  DrawTree("<p:sp><p:spPr>" + kRectangle +
               "</p:spPr><p:style><a:fontRef idx='major'/></p:style><p:txBody><a:p><a:r><a:t>x</a:t></a:r></a:p>"
               "</p:txBody></p:sp>",
           {4000, 4000});
  const auto& paragraph = *As<Layout::Paragraph>(As<Layout::Box>(As<Layout::Figure>(canvas.Last())->First())->First());
  EXPECT_EQ(As<Layout::TextRun>(paragraph.First())->style->Get<&ResolvedFormat::font>(), "Calibri Light");
}

// The shape and its text frame are each turned by 10800000 / 60000 = 180 degrees. Together they
// leave the text upright with a cosine of 1, where a single turn would give -1.
TEST_F(CanvasBuilderTest, TextOfDiagramsIsTurnedBack) {
  const std::string turned = "rot='10800000'><a:off x='0' y='0'/><a:ext cx='31750' cy='12700'/>";
  DrawTree("<d:sp xmlns:d='http://schemas.microsoft.com/office/drawing/2008/diagram'><d:spPr><a:xfrm " + turned +
               "</a:xfrm></d:spPr><d:txBody><a:p/></d:txBody><d:txXfrm " + turned + "</d:txXfrm></d:sp>",
           {4000, 4000});
  const auto* figure = As<Layout::Figure>(canvas.Last());
  ASSERT_NE(figure, nullptr);
  EXPECT_NEAR(figure->matrix.m_a, 1, 1e-9);
}

// The body asks for no alignment, so the centring comes from m:oMathPara. Each m:oMath makes one
// run, and the x and y of the fallback must not appear beside them.
TEST_F(CanvasBuilderTest, FormulasComeInsteadOfTheirPlainText) {
  const std::string formula =
      "<mc:AlternateContent xmlns:mc='http://schemas.openxmlformats.org/markup-compatibility/2006' "
      "xmlns:a14='http://schemas.microsoft.com/office/drawing/2010/main' "
      "xmlns:m='http://schemas.openxmlformats.org/officeDocument/2006/math'><mc:Choice Requires='a14'><a14:m>"
      "<m:oMathPara><m:oMath/><m:oMath/></m:oMathPara></a14:m></mc:Choice><mc:Fallback><a:r><a:t>x</a:t></a:r>"
      "<a:r><a:t>y</a:t></a:r></mc:Fallback></mc:AlternateContent>";
  DrawTree("<p:sp><p:spPr>" + kRectangle + "</p:spPr><p:txBody><a:p>" + formula + "</a:p></p:txBody></p:sp>",
           {4000, 4000});
  const auto& paragraph = *As<Layout::Paragraph>(As<Layout::Box>(As<Layout::Figure>(canvas.Last())->First())->First());
  EXPECT_EQ(paragraph.style->Get<&Layout::ResolvedParagraph::justification>(), Layout::Justification::center);
  std::string runs;
  for (const Layout::Element* run = paragraph.First(); run; run = run->Next()) runs += As<Layout::TextRun>(run)->text;
  EXPECT_EQ(runs, "formulaformula");
}

}  // namespace
}  // namespace qox::OOXML
