/*
 * Checks how charts in Word documents are read and drawn by measuring what lands on the first
 * page. Chart XML, from MakeBars or written by a test, goes through ReadChartFile, which wraps it
 * into a file and reads it. DrawnPage then paginates the document and keeps shapes and texts in
 * page coordinates, to be found again by fill colour or by letters. The fill 102030 ties MakeBars
 * to MeasureBars, and tests edit the XML by searching for its tags, so these can't change alone.
 */
#include "base/text/Unicode.h"
#include "base/values/Point.h"
#include "graphics/font/InstalledFonts.h"
#include "layout/paginate/pages/Pagination.h"
#include "ooxml/drawing/charts/SeriesColors.h"
#include "ooxml/drawing/paint/FlowTheme.h"
#include "ooxml/word/test/WordFile.h"

namespace qox::OOXML {
namespace {

// This must stay above kBox, which is joined from it while the constants are set up in their
// order.
const std::string kNames =
    " xmlns:a='http://schemas.openxmlformats.org/drawingml/2006/main'"
    " xmlns:c='http://schemas.openxmlformats.org/drawingml/2006/chart'";

// Its users have drawn a box on the right half.
const std::string kUserShapes = "chartUserShapes",
                  kBox = "<c:userShapes" + kNames +
                         " xmlns:d='http://schemas.openxmlformats.org/drawingml/2006/chartDrawing'><d:relSizeAnchor>"
                         "<d:from><d:x>0.5</d:x><d:y>0</d:y></d:from><d:to><d:x>1</d:x><d:y>1</d:y></d:to><d:sp>"
                         "<d:spPr><a:solidFill><a:srgbClr val='ABCDEF'/></a:solidFill></d:spPr></d:sp>"
                         "</d:relSizeAnchor></c:userShapes>";

// With another part that the chart points to
std::shared_ptr<const Layout::FlowDocument> ReadChartFile(const std::string& area, const std::string& style = "",
                                                          const std::string& beside = kUserShapes,
                                                          const std::string& content = kBox) {
  // The frame is 300 by 200 points, at 12700 EMU to the point. Its rId1 belongs to the
  // relationships of the document and the one inside the chart to those of the chart, so the two
  // don't clash.
  WordFile file(
      "<w:p><w:r><w:drawing><wp:inline xmlns:wp='http://schemas.openxmlformats.org/drawingml/2006/"
      "wordprocessingDrawing'><wp:extent cx='3810000' cy='2540000'/><a:graphic" +
      kNames +
      "><a:graphicData><c:chart r:id='rId1'/></a:graphicData></a:graphic></wp:inline></w:drawing></w:r></w:p>");
  // Only user shapes are named by an element of the chart. Parts of another kind, such as a theme
  // override, hang on it by their relationship alone.
  file.AddRaw("chart",
              "<c:chartSpace" + kNames +
                  " xmlns:r='http://schemas.openxmlformats.org/officeDocument/2006/relationships'>" + style +
                  "<c:chart><c:plotArea>" + area + "</c:plotArea><c:legend/></c:chart>" +
                  (beside == kUserShapes ? "<c:userShapes r:id='rId1'/>" : "") + "</c:chartSpace>",
              beside, content);
  auto document = file.Read();
  // The message is built only when the check fails, so front() isn't called on an empty list.
  // Tests that read through here thereby also demand that there are no warnings.
  EXPECT_TRUE(file.info.warnings.empty()) << file.info.warnings.front();
  return document;
}

// One series of a fixed colour over two named categories. Points come in as ready c:pt elements,
// and the text in axis lands inside the value axis, where tests add scaling or gridlines. The ids
// 1 and 2 tie the bars to the axis below and the one on the left.
std::string MakeBars(const std::string& values, const std::string& axis) {
  return "<c:barChart><c:ser><c:tx><c:v>Fruit</c:v></c:tx><c:spPr><a:solidFill><a:srgbClr val='102030'/>"
         "</a:solidFill></c:spPr><c:cat><c:strLit><c:pt idx='0'><c:v>Apples</c:v></c:pt><c:pt idx='1'><c:v>Pears</c:v>"
         "</c:pt></c:strLit></c:cat><c:val><c:numLit>" +
         values + "</c:numLit></c:val></c:ser><c:axId val='1'/><c:axId val='2'/></c:barChart>" +
         "<c:catAx><c:axId val='1'/><c:axPos val='b'/></c:catAx><c:valAx><c:axId val='2'/><c:axPos val='l'/>" + axis +
         "</c:valAx>";
}

// What is seen of the first page: shapes and texts at their places.
class DrawnPage : public Layout::iContentHandler {
public:
  struct Text {
    std::string letters;
    Point place;  // where it begins on its baseline
  };

  // Paginates with itself as the handler, so shapes and texts are filled before the constructor
  // ends. It keeps copies and shared pointers, which is why tests may pass a document that dies at
  // the end of the statement.
  explicit DrawnPage(const Layout::FlowDocument& document) {
    RunInfo info;
    const Layout::PageTotals totals;
    Layout::Pagination(document, *this, info, totals).PaginateNextPage();
  }

  void MoveBy(Layout::Vec move) override { m_pen = m_pen + Point{double(move.x), double(move.y)}; }
  // The pen is folded into the new translation and then starts at zero, or ToPage would count it
  // twice. A pen at (10, 20) and a matrix that moves by (5, 0) give a translation of (15, 20)
  // inside the outer matrix. The old pair is stored first, since both are overwritten.
  void BeginTransform(const Matrix2D& matrix) override {
    m_outer.emplace_back(m_matrix, m_pen);
    Matrix2D moved = matrix;
    moved.m_h += m_pen.x, moved.m_v += m_pen.y;
    m_matrix = m_matrix * moved;
    m_pen = {};
  }
  void EndTransform() override {
    // Both come back, so moves made inside the transformation don't shift what follows. Each end
    // needs its begin, as back() must not be called on an empty stack.
    std::tie(m_matrix, m_pen) = m_outer.back();
    m_outer.pop_back();
  }
  void AddShape(const std::shared_ptr<const Layout::Shape>& shape) override {
    std::vector<Point> corners;
    // Corners are converted at once, while the pen and the matrix that apply to them still hold.
    for (const Layout::Vec point : shape->points) corners.push_back(ToPage({double(point.x), double(point.y)}));
    shapes.emplace_back(shape, std::move(corners));
  }
  void AddGlyphs(const Layout::GlyphRun& run) override {
    Text& text = texts.emplace_back();
    // Glyph positions count in sixteenths of the pen's units: an x of 160 without a shift lies 10
    // to the right. The run needs at least one glyph.
    text.place = ToPage({(run.glyphs[0].x + run.shift) / 16.0, 0});
    for (const ShapedGlyph& glyph : run.glyphs)
      if (glyph.character) text.letters += Uni::FromUTF32(&glyph.character, 1, false);
  }

  // The corners of all that has this colour, four by four: columns, then the key of the legend
  std::vector<std::vector<Point>> FindAreas(uint32_t fill) const {
    // Shapes of another colour fail the loop's condition at once. A shape with eight corners gives
    // two areas, so columns that share one shape are still counted singly; fewer than four corners
    // left over are dropped.
    std::vector<std::vector<Point>> found;
    for (const auto& [shape, corners] : shapes)
      for (size_t i = 0; shape->fill == fill && i + 4 <= corners.size(); i += 4)
        found.emplace_back(corners.begin() + i, corners.begin() + i + 4);
    return found;
  }
  // Takes the vertical extent of each area in the colour set by MakeBars. The legend's key is
  // among them, so two columns give three heights.
  std::vector<double> MeasureBars() const {
    std::vector<double> heights;
    for (const std::vector<Point>& corners : FindAreas(0xFF102030)) {
      const auto [top, bottom] = std::ranges::minmax(corners, {}, &Point::y);
      heights.push_back(bottom.y - top.y);
    }
    return heights;
  }
  std::string GetLetters() const {
    std::string letters;
    for (const Text& text : texts) letters += "[" + text.letters + "]";
    return letters;
  }
  // Throws when nothing matches, so an absent label fails the test and lists what was drawn. The
  // whole text has to be equal, and the first of several equal ones is taken.
  const Text& Find(const std::string& letters) const {
    const auto found = std::ranges::find(texts, letters, &Text::letters);
    if (found == texts.end()) throw std::runtime_error(letters + " isn't among " + GetLetters());
    return *found;
  }

  std::vector<std::pair<std::shared_ptr<const Layout::Shape>, std::vector<Point>>> shapes;
  std::vector<Text> texts;

private:
  // The pen is added before the matrix is applied, because moves are made in the coordinates of
  // the innermost transformation.
  Point ToPage(Point place) const {
    place = place + m_pen;
    m_matrix.Mult(&place.x, &place.y);
    return place;
  }

  Point m_pen;
  Matrix2D m_matrix;
  std::vector<std::pair<Matrix2D, Point>> m_outer;
};

class WordCharts : public testing::Test {
protected:
  void SetUp() override {
    // Skipping in SetUp keeps the body of the test from running.
    if (FontSupport::GetInstalledFonts().empty()) GTEST_SKIP() << "no fonts are installed";
  }
};

TEST_F(WordCharts, BarsAreAsHighAsTheirValues) {
  const auto document =
      ReadChartFile(MakeBars("<c:pt idx='0'><c:v>1</c:v></c:pt><c:pt idx='1'><c:v>-3</c:v></c:pt>", ""));
  const DrawnPage page(*document);
  const std::vector<double> heights = page.MeasureBars();
  ASSERT_EQ(heights.size(), 3u);
  // The values 1 and -3 must give heights of 1 to 3, with 3 units of tolerance.
  EXPECT_NEAR(heights[1], 3 * heights[0], 3);
  const auto bars = page.FindAreas(0xFF102030);
  // y grows downwards. The bar for 1 rises from the zero line and the one for -3 hangs from it, so
  // the first has the smaller top.
  EXPECT_LT(std::ranges::min(bars[0], {}, &Point::y).y, std::ranges::min(bars[1], {}, &Point::y).y);
  // The first shape spans the whole chart, and the box begins at 0.5 of its width. It is copied
  // out of a temporary list, while chart refers into the page.
  const std::vector<Point> box = page.FindAreas(0xFFABCDEF).at(0), &chart = page.shapes[0].second;
  EXPECT_NEAR(box[0].x, (chart[0].x + chart[1].x) / 2, 1) << "what users have drawn lies on the right half";
  for (const char* label : {"Fruit", "Apples", "Pears", "-3", "1"}) page.Find(label);
}

TEST_F(WordCharts, LogarithmicAxesCountInPowers) {
  const std::string axis = "<c:scaling><c:logBase val='10'/></c:scaling>";
  const DrawnPage page(
      *ReadChartFile(MakeBars("<c:pt idx='0'><c:v>10</c:v></c:pt><c:pt idx='1'><c:v>1000</c:v></c:pt>", axis)));
  const std::vector<double> heights = page.MeasureBars();
  ASSERT_EQ(heights.size(), 3u);
  EXPECT_GT(heights[0], 0);
  // The logarithms of 10 and 1000 are 1 and 3, which gives this ratio when the axis starts at 1,
  // whose logarithm is 0.
  EXPECT_NEAR(heights[1], 3 * heights[0], 3);
  // No point has the value 100, so this label must come from the powers along the axis.
  page.Find("100");
}

TEST_F(WordCharts, LongTextsTakeRoomFromTheBars) {
  // An empty line gives a title of one paragraph and short names. Otherwise the title gets a
  // second paragraph and the first name grows by 300 letters.
  const auto read = [&](const std::string& line) {
    std::string area = MakeBars("<c:pt idx='0'><c:v>1</c:v></c:pt>", "");
    area.replace(
        area.find("<c:catAx>"), 9,
        "<c:catAx><c:title><c:tx><c:rich>" + line + "<a:p><a:r><a:t>Trees</a:t></a:r></a:p></c:rich></c:tx></c:title>");
    area.replace(area.find("Apples"), 6, "Apples" + std::string(line.empty() ? 0 : 300, 's'));
    return ReadChartFile(area);
  };
  const DrawnPage short_one(*read("")), long_one(*read("<a:p><a:r><a:t>Fruit of</a:t></a:r></a:p>"));
  const double usual = short_one.MeasureBars()[0], low = long_one.MeasureBars()[0];
  EXPECT_LT(low, usual);
  // Texts may take room but not all of it: the bar keeps more than a quarter of its usual height.
  EXPECT_GT(low, usual / 4);
  const std::string texts = long_one.GetLetters();
  EXPECT_NE(texts.find("[Applesss"), std::string::npos) << "names are cut at their end";
  EXPECT_NE(texts.find("\u2026]"), std::string::npos);
}

TEST_F(WordCharts, LabelsOfBarsStandAtTheirEnds) {
  for (const bool is_inside : {false, true}) {
    // With the value axis deleted, a -7 on the page is the label of the bar and not one of the
    // axis.
    std::string area = MakeBars("<c:pt idx='0'><c:v>-7</c:v></c:pt>", "<c:delete/>");
    area.insert(area.find("<c:cat>"), std::string("<c:dLbls><c:dLblPos val='") + (is_inside ? "inEnd" : "outEnd") +
                                          "'/><c:showVal/></c:dLbls>");
    const DrawnPage page(*ReadChartFile(area));
    // A negative bar ends at its lowest point, which has the greatest y. With inEnd the baseline
    // lies above that end, with outEnd it doesn't.
    const double end = std::ranges::max(page.FindAreas(0xFF102030).at(0), {}, &Point::y).y;
    EXPECT_EQ(page.Find("-7").place.y < end, is_inside);
  }
}

TEST_F(WordCharts, AxesOfPointsShowNumbersAsTheCellsDo) {
  // A backslash in a number format makes the next character literal, so 5 becomes 5! along x and
  // 5? along y. The different signs show that each axis takes the format of its own values.
  const auto numbers = [](const std::string& format, int first, int second) {
    return "<c:numLit><c:formatCode>" + format + "</c:formatCode><c:pt idx='0'><c:v>" + std::to_string(first) +
           "</c:v></c:pt><c:pt idx='1'><c:v>" + std::to_string(second) + "</c:v></c:pt></c:numLit>";
  };
  const DrawnPage page(*ReadChartFile(
      "<c:scatterChart><c:ser><c:xVal>" + numbers("0\\!", 0, 5) + "</c:xVal><c:yVal>" + numbers("0\\?", 0, 5) +
      "</c:yVal></c:ser><c:axId val='1'/><c:axId val='2'/></c:scatterChart><c:valAx><c:axId val='1'/><c:axPos val='b'/>"
      "</c:valAx><c:valAx><c:axId val='2'/><c:axPos val='l'/></c:valAx>"));
  EXPECT_NE(page.GetLetters().find("[5!]"), std::string::npos) << page.GetLetters();
  EXPECT_NE(page.GetLetters().find("[5?]"), std::string::npos) << page.GetLetters();
}

TEST_F(WordCharts, MissingValuesArentZero) {
  const DrawnPage page(*ReadChartFile(MakeBars("<c:pt idx='1'><c:v>3</c:v></c:pt>", "")));
  // Only the second category has a value. Were the first taken for zero, a flat bar would add a
  // third area.
  EXPECT_EQ(page.MeasureBars().size(), 2u) << "the bar, and the key of the legend";
}

TEST_F(WordCharts, RadarsReachAsFarAsTheirValues) {
  std::string area = MakeBars(
      "<c:pt idx='0'><c:v>4</c:v></c:pt><c:pt idx='1'><c:v>2</c:v></c:pt><c:pt idx='2'><c:v>1</c:v></c:pt>"
      "<c:pt idx='3'><c:v>3</c:v></c:pt>",
      "");
  // Renames the opening and the closing tag. Searching on from the same place comes to an end
  // because the new name doesn't contain the old one.
  for (size_t at = 0; (at = area.find("barChart>", at)) != std::string::npos;) area.replace(at, 9, "radarChart>");
  area.insert(area.find("<c:ser>"), "<c:radarStyle val='filled'/>");
  const std::vector<Point> corners = DrawnPage(*ReadChartFile(area)).FindAreas(0xFF102030).at(0);
  ASSERT_GE(corners.size(), 4u);
  // The four values point up, right, down and left, in this order. The middle takes its x from the
  // upper corner and its y from the right one. The lower corner has the value 1 and gives the unit
  // by which 4, 2 and 3 are measured.
  const Point middle{corners[0].x, corners[1].y};
  const double one = corners[2].y - middle.y;
  EXPECT_GT(one, 0);
  EXPECT_NEAR(middle.y - corners[0].y, 4 * one, 4);
  EXPECT_NEAR(corners[1].x - middle.x, 2 * one, 4);
  EXPECT_NEAR(middle.x - corners[3].x, 3 * one, 4);
}

TEST_F(WordCharts, NamesAroundRadarsDontHideEachOther) {
  std::string area = MakeBars("<c:pt idx='0'><c:v>4</c:v></c:pt>", ""), degrees;
  for (size_t at = 0; (at = area.find("barChart>", at)) != std::string::npos;) area.replace(at, 9, "radarChart>");
  // With Apples and Pears, these 358 names make 360, one for each degree.
  for (int i = 2; i < 360; ++i)
    degrees += "<c:pt idx='" + std::to_string(i) + "'><c:v>at" + std::to_string(i) + "</c:v></c:pt>";
  area.insert(area.find("</c:strLit>"), degrees);
  const DrawnPage page(*ReadChartFile(area));
  const auto count = std::ranges::count_if(page.texts, [](const auto& text) { return text.letters.starts_with("at"); });
  // Names that would overlap have to be left out, yet enough must stay to read the chart by: more
  // than 10 and fewer than 60.
  EXPECT_GT(count, 10) << page.GetLetters();
  EXPECT_LT(count, 60);
}

TEST_F(WordCharts, SeriesHaveTheColoursOfTheStyle) {
  FlowTheme theme;
  theme.colors[static_cast<size_t>(ThemeColor::accent1)] = 0xFF4F81BD;
  theme.colors[static_cast<size_t>(ThemeColor::accent2)] = 0xFFC0504D;
  // The number counts from 0, so 1 of 8 is the second series and gets accent2.
  const auto get = [&](uint32_t style, uint32_t number, uint32_t count) {
    return GetSeriesColor(style, number, count, {theme});
  };
  EXPECT_EQ(get(kUsualChartStyle, 1, 8), 0xFFC0504D);
  EXPECT_EQ(get(3, 1, 3), 0xFF4F81BD) << "the middle one of a single accent";
  // Brightness as the sum of red, green and blue, without alpha. For 4F81BD it is 79 + 129 + 189 =
  // 397. In style 3 it must rise from the first series to the last.
  const auto sum = [](uint32_t color) { return (color >> 16 & 0xFF) + (color >> 8 & 0xFF) + (color & 0xFF); };
  EXPECT_LT(sum(get(3, 0, 3)), sum(get(3, 1, 3)));
  EXPECT_GT(sum(get(3, 2, 3)), sum(get(3, 1, 3)));
  // Six accents serve the series 0 to 5, so number 6 returns to accent1, but darker.
  EXPECT_LT(sum(get(kUsualChartStyle, 6, 8)), sum(get(kUsualChartStyle, 0, 8))) << "the first colour comes again";
}

TEST_F(WordCharts, NewerFilesHaveTheirStyleTwice) {
  // The series loses its own fill, so its colour has to come from the style. The column is taken
  // to be the first shape of four corners that is neither white nor fully transparent.
  const auto get_color = [](const std::string& style) {
    std::string area = MakeBars("<c:pt idx='0'><c:v>1</c:v></c:pt>", "");
    const size_t look = area.find("<c:spPr>"), end = area.find("<c:cat>");
    const DrawnPage page(*ReadChartFile(area.erase(look, end - look), style));
    for (const auto& [shape, corners] : page.shapes)  // the first one is white
      if (corners.size() == 4 && shape->fill >> 24 && shape->fill != 0xFFFFFFFF) return shape->fill;
    // The suffix gives 0 the type of fill, as all returns of a lambda must deduce the same one.
    return 0u;
  };
  const std::string plain = "<c:style val='5'/>";
  const std::string both =
      "<mc:AlternateContent xmlns:mc='http://schemas.openxmlformats.org/markup-compatibility/2006'><mc:Choice "
      "Requires='x' xmlns:x='http://schemas.microsoft.com/office/drawing/2007/8/2/chart'><x:style val='105'/>"
      "</mc:Choice><mc:Fallback>" +
      plain + "</mc:Fallback></mc:AlternateContent>";
  // Whichever branch is read, 105 or 5, the look must be that of 5. The second check proves that
  // the style matters, since the colours would also be equal if it were ignored.
  EXPECT_EQ(get_color(both), get_color(plain));
  EXPECT_NE(get_color(both), get_color(""));
}

// A file has such a chart beside a picture of it. Its data are found by their ids.
TEST_F(WordCharts, HistogramsAreReadFromTheBranchForNewerPrograms) {
  const auto draw = [](const std::string& kind) {
    const std::string frame =
        "<w:drawing><wp:inline xmlns:wp='http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing'>"
        "<wp:extent cx='3810000' cy='2540000'/><a:graphic xmlns:a='http://schemas.openxmlformats.org/drawingml/2006/"
        "main'><a:graphicData>";
    const std::string end = "</a:graphicData></a:graphic></wp:inline></w:drawing>";
    const std::string cx = " xmlns:cx='http://schemas.microsoft.com/office/drawing/2014/chartex'";
    WordFile file(
        "<w:p><w:r><mc:AlternateContent xmlns:mc='http://schemas.openxmlformats.org/markup-compatibility/2006'>"
        "<mc:Choice Requires='cx1' xmlns:cx1='http://schemas.microsoft.com/office/drawing/2015/9/8/chartex'>" +
        frame + "<cx:chart r:id='rId1'" + cx + "/>" + end + "</mc:Choice><mc:Fallback>" + frame +
        "<pic:pic xmlns:pic='http://schemas.openxmlformats.org/drawingml/2006/picture'><pic:spPr><a:solidFill>"
        "<a:srgbClr val='ABCDEF'/></a:solidFill></pic:spPr></pic:pic>" +
        end + "</mc:Fallback></mc:AlternateContent></w:r></w:p>");
    // The data with id 4 come first and hold a lone 9, so taking the first block instead of the
    // one that the series names would give other bins.
    file.AddRaw(
        "chartEx",
        "<cx:chartSpace" + cx +
            "><cx:chartData><cx:data id='4'><cx:numDim><cx:lvl><cx:pt idx='0'>9</cx:pt></cx:lvl></cx:numDim>"
            "</cx:data><cx:data id='0'><cx:numDim><cx:lvl formatCode='0&quot; years&quot;'><cx:pt "
            "idx='0'>1</cx:pt><cx:pt idx='1'>12</cx:pt>"
            "<cx:pt idx='2'>15</cx:pt><cx:pt idx='3'>21</cx:pt></cx:lvl></cx:numDim></cx:data></cx:chartData>"
            "<cx:chart><cx:title><cx:tx><cx:txData><cx:v>Ages</cx:v></cx:txData></cx:tx></cx:title><cx:plotArea>"
            "<cx:plotAreaRegion><cx:series layoutId='" +
            kind +
            "'><cx:dataId val='0'/><cx:layoutPr><cx:binning><cx:binSize val='10'/></cx:binning></cx:layoutPr>"
            "</cx:series></cx:plotAreaRegion><cx:axis id='0'><cx:catScaling/><cx:tickLabels/></cx:axis>"
            "<cx:axis id='1'><cx:valScaling/><cx:tickLabels/></cx:axis></cx:plotArea></cx:chart></cx:chartSpace>");
    const auto document = file.Read();
    EXPECT_TRUE(file.info.warnings.empty()) << file.info.warnings.front();
    return DrawnPage(*document).GetLetters();
  };
  const std::string columns = draw("clusteredColumn");
  // Bins of 10 start at the least value. The first includes both its ends and the next only the
  // upper one: 1 falls into [1,11], while 12, 15 and 21 fall into (11,21].
  for (const char* text : {"Ages", "[1,11]", "(11,21]"}) EXPECT_NE(columns.find(text), std::string::npos) << columns;
  EXPECT_EQ(columns.find("years"), std::string::npos) << "the axis counts values";
  EXPECT_EQ(draw("waterfall").find("Ages"), std::string::npos) << "the picture stays";
}

TEST_F(WordCharts, PartsBesideTheChartSayHowItLooks) {
  // The gridlines have no format of their own, which leaves their colour to the chart style
  // further down.
  const std::string bars = MakeBars("<c:pt idx='0'><c:v>1</c:v></c:pt>", "<c:majorGridlines/>");
  std::string plain = bars;
  const size_t look = plain.find("<c:spPr>"), end = plain.find("<c:cat>");
  plain.erase(look, end - look);
  const std::string blue = "<a:srgbClr val='123456'/>", map = "<c:clrMapOvr/>";
  const std::string theme =
      "<a:themeOverride" + kNames + "><a:clrScheme><a:accent1>" + blue + "</a:accent1></a:clrScheme></a:themeOverride>";
  // The two areas are the column and its key in the legend. The same override without a clrMapOvr
  // element in the chart must have no effect.
  EXPECT_EQ(DrawnPage(*ReadChartFile(plain, map, "themeOverride", theme)).FindAreas(0xFF123456).size(), 2u);
  EXPECT_TRUE(DrawnPage(*ReadChartFile(plain, "", "themeOverride", theme)).FindAreas(0xFF123456).empty());
  // Here accent1 is mapped to accent6, so the first series takes the colour of that one.
  EXPECT_EQ(DrawnPage(*ReadChartFile(plain, "<c:clrMapOvr accent1='accent6'/>")).FindAreas(0xFF70AD47).size(), 2u);
  // An override that isn't well-formed must not keep the chart from being drawn, nor give a
  // warning, which ReadChartFile would report.
  EXPECT_FALSE(DrawnPage(*ReadChartFile(plain, map, "themeOverride", "<a:damaged")).shapes.empty());

  const std::string style = "<cs:chartStyle xmlns:cs='http://schemas.microsoft.com/office/drawing/2012/chartStyle'" +
                            kNames + "><cs:gridlineMajor><cs:spPr><a:ln><a:solidFill>" + blue +
                            "</a:solidFill></a:ln></cs:spPr></cs:gridlineMajor></cs:chartStyle>";
  const DrawnPage page(*ReadChartFile(bars, "", "chartStyle", style));
  EXPECT_TRUE(std::ranges::any_of(page.shapes, [](const auto& drawn) { return drawn.first->stroke == 0xFF123456; }));
}

TEST_F(WordCharts, BarsOfPicturesAreSeen) {
  std::string bars = MakeBars("<c:pt idx='0'><c:v>1</c:v></c:pt>", "");
  const size_t fill = bars.find("<a:solidFill>"), end = bars.find("</c:spPr>");
  // The colour of a lone series without a fill of its own, which a column with a picture as its
  // fill falls back to.
  const uint32_t usual = GetSeriesColor(kUsualChartStyle, 0, 1, {FlowTheme()});
  EXPECT_EQ(DrawnPage(*ReadChartFile(bars.replace(fill, end - fill, "<a:blipFill/>"))).FindAreas(usual).size(), 2u);
}

TEST_F(WordCharts, OddNumbersEnd) {
  // Nothing is measured here: it is enough that drawing ends and doesn't throw.
  const auto draw = [](const std::string& area) { DrawnPage(*ReadChartFile(area)); };
  const std::string point = "<c:pt idx='0'><c:v>1e308</c:v></c:pt>";
  // From -1e308 to 1e308 is 2e308, more than a double can hold, so a plain difference becomes
  // infinite. The index 4294967295 is the largest of 32 bits, where adding 1 gives 0.
  draw(MakeBars(point + "<c:pt idx='4294967295'><c:v>-1e308</c:v></c:pt><c:pt idx='1'><c:v>-1e308</c:v></c:pt>", ""));
  // The limits are the wrong way round, and steps of 1e-300 over a distance of 10 would make 1e301
  // ticks.
  draw(MakeBars(point, "<c:scaling><c:min val='5'/><c:max val='-5'/></c:scaling><c:majorUnit val='1e-300'/>"));
  // Without values only the limits are left, and their distance overflows too.
  draw(MakeBars("", "<c:scaling><c:min val='-1e308'/><c:max val='1e308'/></c:scaling>"));
}

}  // namespace
}  // namespace qox::OOXML
