/*
 * Builds small XPS packages in memory, converts them and checks the PDF that comes out. XpsFile
 * gathers parts through chained calls, and its Convert saves the package, runs the conversion and
 * hands back the document. Some tests then ask DrawnPage for the colours of a rendered page,
 * others read the extracted text, the link annotations or the outline. Pages and bookmarks have to
 * be added before Convert, because the list of pages is written there.
 */
#include "convert/xps/pages/XpsConversion.h"

#include <gtest/gtest.h>

#include <fstream>
#include <iterator>

#include "io/opc/test/SavedPackage.h"
#include "pdf/doc/Action.h"
#include "pdf/doc/Bookmark.h"
#include "render/draw/PDFDraw.h"
#include "text/page/TextExtractor.h"

namespace qox::XPS {
namespace {

const std::string kXps = "http://schemas.microsoft.com/xps/2005/06", kOpenXps = "http://schemas.openxps.org/oxps/v1.0";

// A file whose pages are 400 units wide and high: 300 points. Its first document is missing, which costs no other.
class XpsFile {
public:
  explicit XpsFile(std::string space = kXps) : m_space(std::move(space)) {
    m_package.GetRelationships().Add("/d/all.fdseq", m_space + "/fixedrepresentation", false);
    Add("/d/all.fdseq",
        Open("FixedDocumentSequence") +
            "<DocumentReference Source='lost.fdoc'/><DocumentReference Source='1.fdoc'/></FixedDocumentSequence>");
  }

  XpsFile& Add(const char* name, const std::string& data) {
    m_package.AddPart(name, {}, opc::PartConflict::fail)
        .SetData(ByteSpan(std::vector<unsigned char>(data.begin(), data.end())));
    return *this;
  }
  // Pages are numbered from 1 in the order of the calls. The marks are LinkTarget elements, which
  // belong to the page's entry in the fixed document and not to the page part.
  XpsFile& AddPage(const std::string& markup, const std::string& marks = {}) {
    const std::string name = std::to_string(++m_count) + ".fpage";
    m_list += "<PageContent Source='" + name + "'><PageContent.LinkTargets>" + marks +
              "</PageContent.LinkTargets></PageContent>";
    return Add(("/d/" + name).c_str(), Open("FixedPage") + markup + "</FixedPage>");
  }
  XpsFile& AddBookmarks(const std::string& entries) {
    opc::Relationships links("/d/1.fdoc");
    // The relationship has to start at 1.fdoc, which is no part before Save, so a flag stands for
    // it until then.
    m_has_bookmarks = true;
    return Add("/d/1.struct", "<DocumentStructure xmlns='" + m_space +
                                  "/documentstructure'><DocumentStructure.Outline>" + "<DocumentOutline>" + entries +
                                  "</DocumentOutline></DocumentStructure.Outline></DocumentStructure>");
  }

  std::unique_ptr<Filters::Filter> Save() {
    // Added first, because the relationship below needs the part. A second Save of the same object
    // would add 1.fdoc again.
    Add("/d/1.fdoc", Open("FixedDocument") + m_list + "</FixedDocument>");
    if (m_has_bookmarks)
      m_package.Find("/d/1.fdoc")->GetRelationships().Add("1.struct", m_space + "/documentstructure", false);
    return opc::SaveToMemory(m_package);
  }
  // Copies of a PDFDoc share one document: a caller may ignore the return value and look at what
  // it passed in, as LeadsToTheNewPages does.
  PDF::PDFDoc Convert(PDF::PDFDoc into = {}) {
    CreateXpsConversion(into, Save(), nullptr)->Convert();
    return into;
  }

private:
  // Leaves the element open for the caller to fill and close. With 96 units to the inch, 400 units
  // are 400 / 96 * 72 = 300 points.
  std::string Open(const std::string& element) const {
    return "<" + element + " xmlns='" + m_space + "' xmlns:x='" + m_space +
           "/resourcedictionary-key' Width='400' Height='400'>";
  }

  const std::string m_space;
  opc::Package m_package;
  std::string m_list;
  int m_count = 0;
  bool m_has_bookmarks = false;
};

// The colours at places of a page, in units of the markup
class DrawnPage {
public:
  // At 96 dots per inch, 300 points become 400 pixels, so places in the markup are pixels too.
  // m_drawer has to be declared before m_bitmap, whose initializer uses it.
  explicit DrawnPage(const PDF::Page& page)
      : m_drawer(96), m_bitmap(m_drawer.GetBitmap(page, PDF::PDFDraw::e_rgb, false, true)) {}

  std::string GetColor(int x, int y) const {
    const uint8_t* const pixel = m_bitmap.data + y * m_bitmap.stride + x * 3;
    char text[7];
    // Rounds each channel to one hexadecimal digit, so that slight differences in blending don't
    // matter: 255 gives 263 / 17 = 15, which is F, and values from 111 to 127 give 7.
    std::snprintf(text, sizeof text, "%X%X%X", (pixel[0] + 8) / 17, (pixel[1] + 8) / 17, (pixel[2] + 8) / 17);
    return text;
  }

private:
  PDF::PDFDraw m_drawer;
  PDF::PDFDraw::Bitmap m_bitmap;
};

// Goes on inside a tag that the caller has begun, so that TileMode can come first. The tile is 40
// units square with its corner at 20,20, red on the left and blue on the right.
constexpr const char* kVisual =
    "Viewbox='0,0,40,40' Viewport='20,20,40,40'><VisualBrush.Visual><Canvas><Path Fill='#FF0000' "
    "Data='M0,0h20v40h-20z'/><Path Fill='#0000FF' "
    "Data='M20,0h20v40h-20z'/></Canvas></VisualBrush.Visual></VisualBrush>";
// Two stops at 0.5 make a hard edge instead of a blend, so a colour tells on which side a place
// lies.
constexpr const char* kStops =
    "<LinearGradientBrush.GradientStops><GradientStop Color='#FF0000' Offset='0'/><GradientStop Color='#FF0000' "
    "Offset='0.5'/><GradientStop Color='#0000FF' Offset='0.5'/><GradientStop Color='#0000FF' Offset='1'/>"
    "</LinearGradientBrush.GradientStops></LinearGradientBrush>";

TEST(XpsConversion, DrawsWhatTheMarkupSays) {
  const std::string area = "<Path Data='M0,0L400,0 400,400 0,400Z'><Path.Fill>", end = "</Path.Fill></Path>";
  // The second tile spans 60 to 100. With Tile, x 70 is red and 90 is blue; FlipX mirrors this
  // tile, so 70 is blue and 90 is red.
  const auto visual = [&](const char* mode) { return area + "<VisualBrush TileMode='" + mode + "' " + kVisual + end; };
  // The edge lies at x 150. Repeat puts x 80 at 0.8, which is blue; Reflect puts it at 0.2, which
  // is red, and x 220 at 0.8.
  const auto gradient = [&](const char* spread) {
    return area + "<LinearGradientBrush StartPoint='100,0' EndPoint='200,0' SpreadMethod='" + spread + "'>" + kStops +
           end;
  };
  // The places lie mostly on both sides of an edge. In the first row z returns to 100,100, so the
  // second figure is the triangle 100,100 50,100 50,50. Dashes count in thicknesses: at 20 units,
  // '2 1' draws 40 and leaves out 20, and the offset of -1 moves the first dash to 20 to 60. Under
  // the matrix 2,0,0,1 the upright stroke covers 80 to 120, and the clip ends it at y 100.
  const struct {
    std::string markup;
    struct {
      int x, y;
      const char* color;
    } places[4];
  } cases[] = {
      // After the end of a figure, places count from its start. Blanks and commas separate alike.
      {"<Path Fill='#00FF00' Data='M 100 100 h100,v100 h-100 z l-50,0 0,-50 z'/>",
       {{150, 150, "0F0"}, {60, 90, "0F0"}, {60, 50, "FFF"}, {250, 150, "FFF"}}},
      // A smooth curve at the start of a figure continues none.
      {"<Path Fill='#00FF00' Data='M0,0C0,0 0,-400 0,0 M100,200S200,100 300,200z'/>",
       {{200, 185, "0F0"}, {200, 250, "FFF"}, {200, 150, "FFF"}, {50, 200, "FFF"}}},
      {"<Path Fill='sc#0.5,1,0,0' Data='F1M0,0h100v100h-100z M20,20h50v50h-50z'/>",
       {{50, 50, "F77"}, {10, 10, "F77"}, {150, 50, "FFF"}, {50, 150, "FFF"}}},
      // Several things are translucent as one.
      {"<Canvas Opacity='0.5'><Path Fill='#FF0000' Data='M0,0h100v100h-100z'/><Path Fill='#0000FF' "
       "Data='M50,0h100v100h-100z'/></Canvas>",
       {{20, 50, "F77"}, {75, 50, "77F"}, {120, 50, "77F"}, {200, 50, "FFF"}}},
      {"<Path Stroke='#000000' StrokeThickness='40' StrokeStartLineCap='Triangle' StrokeEndLineCap='Square' "
       "Data='M100,100L200,100'/>",
       {{90, 100, "000"}, {84, 116, "FFF"}, {215, 116, "000"}, {230, 100, "FFF"}}},
      {"<Canvas RenderTransform='2,0,0,1,0,0' Clip='M0,0h100v100h-100z'><Path Stroke='#000000' StrokeThickness='20' "
       "Data='M50,0L50,300'/></Canvas>",
       {{82, 50, "000"}, {118, 50, "000"}, {75, 50, "FFF"}, {100, 150, "FFF"}}},
      // A canvas may name what its own dictionary has.
      {"<Canvas RenderTransform='{StaticResource t}'><Canvas.Resources><ResourceDictionary><MatrixTransform x:Key='t' "
       "Matrix='1,0,0,1,100,0'/></ResourceDictionary></Canvas.Resources><Path Fill='#FF0000' "
       "Data='M0,0h100v100h-100z'/></Canvas>",
       {{50, 50, "FFF"}, {150, 50, "F00"}, {250, 50, "FFF"}, {150, 150, "FFF"}}},
      {"<Path Stroke='#000000' StrokeThickness='20' StrokeDashArray='2 1' StrokeDashOffset='-1' Data='M0,100h400'/>",
       {{10, 100, "FFF"}, {25, 100, "000"}, {55, 100, "000"}, {70, 100, "FFF"}}},
      {gradient("Pad"), {{20, 50, "F00"}, {140, 50, "F00"}, {160, 50, "00F"}, {350, 50, "00F"}}},
      {gradient("Repeat"), {{20, 50, "F00"}, {80, 50, "00F"}, {220, 50, "F00"}, {380, 50, "00F"}}},
      {gradient("Reflect"), {{20, 50, "00F"}, {80, 50, "F00"}, {220, 50, "00F"}, {280, 50, "F00"}}},
      // Seen from outside, the circles don't reach all places.
      {area +
           "<RadialGradientBrush Center='200,200' GradientOrigin='260,200' RadiusX='20' RadiusY='20' "
           "SpreadMethod='Repeat'><RadialGradientBrush.GradientStops><GradientStop Color='#FF0000' Offset='0'/>"
           "<GradientStop Color='#0000FF' Offset='1'/></RadialGradientBrush.GradientStops></RadialGradientBrush>" +
           end,
       {{350, 200, "00F"}, {260, 50, "00F"}, {260, 350, "00F"}, {390, 10, "00F"}}},
      {visual("None"), {{30, 30, "F00"}, {50, 50, "00F"}, {70, 30, "FFF"}, {10, 30, "FFF"}}},
      {visual("Tile"), {{30, 30, "F00"}, {70, 30, "F00"}, {90, 50, "00F"}, {10, 70, "00F"}}},
      {visual("FlipX"), {{30, 30, "F00"}, {70, 30, "00F"}, {90, 50, "F00"}, {110, 70, "F00"}}},
      {"<Path Fill='#0000FF' Data='M0,0h400v400h-400z'><Path.OpacityMask><LinearGradientBrush StartPoint='0,0' "
       "EndPoint='400,0'><LinearGradientBrush.GradientStops><GradientStop Color='#00FFFFFF' "
       "Offset='0.5'/><GradientStop "
       "Color='#80FFFFFF' Offset='0.5'/></LinearGradientBrush.GradientStops></LinearGradientBrush></Path.OpacityMask>"
       "</Path>",
       {{50, 50, "FFF"}, {150, 350, "FFF"}, {250, 50, "77F"}, {350, 350, "77F"}}},
      // What can't be drawn costs itself, and so does a dictionary that is missing.
      {"<FixedPage.Resources><ResourceDictionary Source='none.dict'/></FixedPage.Resources><Path Fill='#FF0000' "
       "Data='M0,0h100v100h-100z'/>",
       {{50, 50, "F00"}, {150, 50, "FFF"}, {50, 150, "FFF"}, {150, 150, "FFF"}}},
      {"<Path Fill='{StaticResource none}' Data='M0,0h400v400h-400z'/><Unknown/><Path Fill='#FF0000' Data='M0,0h9v9z'/>"
       "<Path Fill='#00FF00' Data='M100,100h100v100h-100z'/>",
       {{6, 2, "F00"}, {150, 150, "0F0"}, {250, 250, "FFF"}, {50, 50, "FFF"}}},
  };
  for (const auto& c : cases) {
    // DrawnPage renders in its constructor, while the temporary document of the page still exists.
    const DrawnPage page(XpsFile().AddPage(c.markup).Convert().GetPage(1));
    for (const auto& place : c.places)
      EXPECT_EQ(page.GetColor(place.x, place.y), place.color) << place.x << ' ' << place.y << ' ' << c.markup;
  }
}

// The canvas has its own dictionary without 'near', so the search has to go on to that of the
// page. Its own is another part, whose name has a blank where the Source has %20, and 'v' in it
// needs 'far' from the same dictionary.
TEST(XpsConversion, FindsResourcesFartherOutAndInOtherParts) {
  const std::string dictionary =
      "<ResourceDictionary xmlns='" + kXps + "' xmlns:x='" + kXps +
      "/resourcedictionary-key'><SolidColorBrush x:Key='far' Color='#0000FF'/><Path x:Key='v' Fill='{StaticResource "
      "far}' Data='M0,0h9v9h-9z'/></ResourceDictionary>";
  const DrawnPage page(
      XpsFile()
          .Add("/d/my shared.dict", dictionary)
          .AddPage("<FixedPage.Resources><ResourceDictionary><SolidColorBrush x:Key='near' Color='#00FF00'/>"
                   "</ResourceDictionary></FixedPage.Resources><Canvas><Canvas.Resources><ResourceDictionary "
                   "Source='my%20shared.dict'/></Canvas.Resources><Path Fill='{StaticResource near}' "
                   "Data='M0,0h100v100h-100z'/><Path Fill='{StaticResource far}' Data='M100,0h100v100h-100z'/>"
                   "<Path Data='M200,0h100v100h-100z'><Path.Fill><VisualBrush Visual='{StaticResource v}' "
                   "Viewbox='0,0,9,9' Viewport='200,0,100,100'/></Path.Fill></Path></Canvas>")
          .Convert()
          .GetPage(1));
  EXPECT_EQ(page.GetColor(50, 50), "0F0");
  EXPECT_EQ(page.GetColor(150, 50), "00F");
  EXPECT_EQ(page.GetColor(250, 50), "00F");
}

TEST(XpsConversion, KeepsTextAsText) {
  // Needs DejaVu Sans installed at this path.
  std::ifstream file("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf", std::ios::binary);
  const std::string font{std::istreambuf_iterator<char>(file), {}};
  // Ends inside the value of OriginY, so each use goes on with a height and the closing quote.
  const std::string begin = "<Glyphs FontUri='a.ttf' FontRenderingEmSize='20' Fill='#000000' OriginX='50' OriginY='";
  const PDF::PDFDoc doc = XpsFile()
                              .Add("/d/a.ttf", font)
                              .AddPage(begin + "50' UnicodeString='{}{A}'/>" +
                                       // One glyph that stands for three letters, and more glyphs than there are
                                       begin + "100' UnicodeString='ABC' Indices='(3:1)36,100'/>" + begin +
                                       "150' UnicodeString='A' Indices='(1:60000)36'/>" + begin +
                                       "200' UnicodeString='BA' Indices='(0:0)37;;;;'/>")
                              .Convert();
  PDF::Text::TextExtractor text;
  text.Begin(doc.GetPage(1), nullptr, 0);
  // The runs stand at four heights and come out as four lines. The leading {} escapes the brace
  // after it, which would otherwise begin a markup extension.
  EXPECT_EQ(text.GetAsText(false).ConvertToUtf8(), "{A}\nABC\nA\nBA\n");
}

TEST(XpsConversion, LeadsToTheNewPages) {
  for (const std::string& space : {kXps, kOpenXps}) {
    PDF::PDFDoc doc;
    // With three pages already there, those of the file become 4, 5 and 6, so a target counted
    // from the file alone would lead to an old page.
    for (int i = 0; i < 3; ++i) doc.PagePushBack(doc.PageCreate({0, 0, 9, 9}));
    XpsFile(space)
        .AddPage(
            "<Canvas FixedPage.NavigateUri='#here'><Path Fill='#FF0000' Data='M0,0h40v40h-40z'/><Path "
            "Fill='#FF0000' Data='M80,80h40v40h-40z'/></Canvas><Path FixedPage.NavigateUri='1.fdoc#second' "
            "Data='M0,0h40v40h-40z'/><Path FixedPage.NavigateUri='https://example.org/#3' Data='M0,0h9v9z'/>"
            "<Path FixedPage.NavigateUri='{StaticResource x}' Fill='{StaticResource x}' Data='M0,0h9v9z'/>")
        .AddPage("", "<LinkTarget Name='second'/>")
        .AddPage("<Path Name='here' Fill='#000000' Data='M0,200h40v40h-40z'/>")
        .AddBookmarks(
            "<OutlineEntry OutlineLevel='2' OutlineTarget='1.fdoc#second' Description='A'/><OutlineEntry "
            "OutlineLevel='1' OutlineTarget='1.fdoc#here' Description='B'/><OutlineEntry OutlineLevel='3' "
            "OutlineTarget='3' Description='C'/>")
        .Convert(doc);

    const PDF::Page page = doc.GetPage(4);
    // Four elements have a NavigateUri, but the last names a resource that doesn't exist. The two
    // paths without a fill count, because DrawPath covers the area of a link before it looks for
    // paint.
    ASSERT_EQ(page.GetNumAnnots(), 3u);
    const auto get_target = [&](uint32_t link) { return page.GetAnnot(link)->FindObj("A"); };
    const auto get_page = [](SDF::Obj* action) { return PDF::Action(action).GetDest().GetTargetPageNumber(); };
    EXPECT_EQ(get_page(get_target(0)), 6);
    // The markup counts down from the top, the PDF up from the bottom: 200 units are 150 points,
    // and 300 - 150 = 150.
    EXPECT_EQ(PDF::Action(get_target(0)).GetDest().GetExplicitDestObj()->GetAt(2)->GetNumber(), 150);
    // One link spans both squares of the canvas, whose right edge is at 120 units: 120 * 0.75 = 90
    // points.
    EXPECT_NEAR(page.GetAnnot(0)->FindObj("Rect")->GetAt(2)->GetNumber(), 90, 0.01);
    EXPECT_EQ(get_page(get_target(1)), 5);
    EXPECT_EQ(get_target(2)->FindObj("URI")->GetUTF8String(), "https://example.org/#3");

    // The levels are 2, 1 and 3. A has nothing above it and B is of a lower level, so both stand
    // at the top; C goes under B although no level 2 lies between. Its target is the bare number
    // 3, the third page of the file.
    const PDF::Bookmark first(doc.GetFirstBookmark()), second = first.GetNext();
    EXPECT_EQ(get_page(first.GetAction()), 5);
    EXPECT_EQ(get_page(second.GetAction()), 6);
    EXPECT_EQ(get_page(second.GetFirstChild().GetAction()), 6);
  }
}

TEST(XpsConversion, EndsWithHostileFiles) {
  // The tag stays open: it ends either with a Source that names the dictionary's own part, or with
  // the resources below.
  std::string chain = "<ResourceDictionary xmlns='" + kXps + "' xmlns:x='" + kXps + "/resourcedictionary-key' ";
  const std::string itself = chain + "Source='self.dict'/>";
  // 'loop' is filled with the brush 'b', which shows 'loop' again, so following them has no end.
  // The red v0 is where the chain below begins.
  chain +=
      "><Path x:Key='v0' Fill='#FF0000' Data='M0,0h9v9h-9z'/><Path x:Key='loop' Fill='{StaticResource b}' "
      "Data='M0,0h9v9z'/><VisualBrush x:Key='b' Visual='{StaticResource loop}' Viewbox='0,0,9,9' "
      "Viewport='0,0,9,9'/>";
  const auto brush = [](const std::string& visual, const char* port) {
    return "<Path Data='M0,0h9v9h-9z'><Path.Fill><VisualBrush Visual='{StaticResource v" + visual +
           "}' Viewbox='0,0,9,9' Viewport='" + port + "'/></Path.Fill></Path>";
  };
  // Followed in full, v40 would draw v0 2^40 times, about a million million. The conversion has to
  // give up long before that and still leave the red square on the first page.
  for (int i = 1; i <= 40; ++i) {  // each shows the one before it twice
    const std::string before = std::to_string(i - 1);
    chain += "<Canvas x:Key='v" + std::to_string(i) + "'>" + brush(before, "0,0,9,9") + brush(before, "0,0,9,5") +
             "</Canvas>";
  }
  std::string deep;
  // Far more than the 400 levels that XpsElements.cpp draws, so the nesting has to be cut off
  // before it uses up the stack.
  for (int i = 0; i < 100000; ++i) deep += "<Canvas>";
  for (int i = 0; i < 100000; ++i) deep += "</Canvas>";
  const PDF::PDFDoc doc =
      XpsFile()
          .Add("/d/self.dict", itself)
          .Add("/d/chain.dict", chain + "</ResourceDictionary>")
          .AddPage(
              "<FixedPage.Resources><ResourceDictionary Source='chain.dict'/></FixedPage.Resources><Path "
              "Fill='{StaticResource b}' Data='M0,0h9v9z'/>" +
              brush("40", "0,0,9,9"))
          .AddPage(
              "<FixedPage.Resources><ResourceDictionary Source='self.dict'/></FixedPage.Resources><Path "
              "Fill='{StaticResource none}' Data='M0,0h9v9z'/>")
          .AddPage(deep)
          .AddPage("<Path Stroke='#000000' StrokeDashArray='0.00001 0.00001' Data='M0,0L400,400'/>")
          .Convert();
  EXPECT_EQ(doc.GetPageCount(), 4u);
  EXPECT_EQ(DrawnPage(doc.GetPage(1)).GetColor(4, 4), "F00");
  // The diagonal is about 566 units long, and a dash with its gap takes 0.00002, which would make
  // some 28 million dashes. The line has to show all the same.
  EXPECT_NE(DrawnPage(doc.GetPage(4)).GetColor(200, 200), "FFF");
}

TEST(XpsConversion, FailsWithoutAPage) {
  PDF::PDFDoc doc;
  // The one page can't be parsed and so counts as none, which leaves this file as empty as the
  // next.
  EXPECT_THROW(XpsFile().AddPage("<Broken").Convert(doc), Common::Exception);
  EXPECT_THROW(XpsFile().Convert(doc), Common::Exception);
  // Neither failure may leave a page behind in the document that was passed in.
  EXPECT_EQ(doc.GetPageCount(), 0u);
}

}  // namespace
}  // namespace qox::XPS
