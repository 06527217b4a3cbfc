#include "layout/elements/insets/Canvas.h"
#include "ooxml/drawing/charts/SeriesColors.h"
#include "ooxml/drawing/paint/FlowTheme.h"
#include "ooxml/word/test/WordFile.h"

namespace qox::OOXML {
namespace {

std::shared_ptr<const Layout::FlowDocument> ReadChartFile(const std::string& area, const std::string& style = "") {
  const std::string names =
      " xmlns:a='http://schemas.openxmlformats.org/drawingml/2006/main'"
      " xmlns:c='http://schemas.openxmlformats.org/drawingml/2006/chart'";
  WordFile file(
      "<w:p><w:r><w:drawing><wp:inline xmlns:wp='http://schemas.openxmlformats.org/drawingml/2006/"
      "wordprocessingDrawing'><wp:extent cx='3810000' cy='2540000'/><a:graphic" +
      names + "><a:graphicData><c:chart r:id='rId1'/></a:graphicData></a:graphic></wp:inline></w:drawing></w:r></w:p>");
  // Its users have drawn a box on the right half.
  file.AddRaw("chart",
              "<c:chartSpace" + names +
                  " xmlns:r='http://schemas.openxmlformats.org/officeDocument/2006/relationships'>" + style +
                  "<c:chart><c:plotArea>" + area +
                  "</c:plotArea><c:legend/></c:chart><c:userShapes r:id='rId1'/></c:chartSpace>",
              "chartUserShapes",
              "<c:userShapes" + names +
                  " xmlns:d='http://schemas.openxmlformats.org/drawingml/2006/chartDrawing'><d:relSizeAnchor><d:from>"
                  "<d:x>0.5</d:x><d:y>0</d:y></d:from><d:to><d:x>1</d:x><d:y>1</d:y></d:to><d:sp><d:spPr><a:solidFill>"
                  "<a:srgbClr val='ABCDEF'/></a:solidFill></d:spPr></d:sp></d:relSizeAnchor></c:userShapes>");
  auto document = file.Read();
  EXPECT_TRUE(file.info.warnings.empty()) << file.info.warnings.front();
  return document;
}

std::string MakeBars(const std::string& values, const std::string& axis) {
  return "<c:barChart><c:ser><c:tx><c:v>Fruit</c:v></c:tx><c:spPr><a:solidFill><a:srgbClr val='102030'/>"
         "</a:solidFill></c:spPr><c:cat><c:strLit><c:pt idx='0'><c:v>Apples</c:v></c:pt><c:pt idx='1'><c:v>Pears</c:v>"
         "</c:pt></c:strLit></c:cat><c:val><c:numLit>" +
         values + "</c:numLit></c:val></c:ser><c:axId val='1'/><c:axId val='2'/></c:barChart>" +
         "<c:catAx><c:axId val='1'/><c:axPos val='b'/></c:catAx><c:valAx><c:axId val='2'/><c:axPos val='l'/>" + axis +
         "</c:valAx>";
}

const Layout::Canvas& GetCanvas(const Layout::FlowDocument& document) {
  return *Layout::As<Layout::Canvas>(Layout::AsNode(document.GetBody().First())->First());
}

std::vector<int> MeasureBars(const Layout::Canvas& canvas) {
  std::vector<int> heights;
  for (const Layout::Element* element = canvas.First(); element; element = element->Next())
    for (const auto& shape : Layout::As<Layout::Figure>(element)->shapes)
      if (shape->fill == 0xFF102030 && shape->points.size() == 4)
        heights.push_back(shape->points[0].y - shape->points[1].y);
  return heights;
}

TEST(WordCharts, BarsAreAsHighAsTheirValues) {
  const auto document =
      ReadChartFile(MakeBars("<c:pt idx='0'><c:v>1</c:v></c:pt><c:pt idx='1'><c:v>-3</c:v></c:pt>", ""));
  const Layout::Canvas& canvas = GetCanvas(*document);
  const std::vector<int> heights = MeasureBars(canvas);
  const auto& box = *Layout::As<Layout::Figure>(canvas.Last());
  EXPECT_EQ(box.matrix.m_h, canvas.size.x / 2);
  EXPECT_EQ(box.size, (Layout::Vec{canvas.size.x / 2, canvas.size.y}));
  ASSERT_EQ(heights.size(), 3u);  // the first one is the key of the legend
  EXPECT_GT(heights[1], 0);
  EXPECT_NEAR(heights[2], -3 * heights[1], 3);
  const std::string text = Describe(canvas);
  for (const char* label : {"Fruit", "Apples", "Pears", "[-3]", "[1]"})
    EXPECT_NE(text.find(label), std::string::npos) << label << " in " << text;
}

TEST(WordCharts, LogarithmicAxesCountInPowers) {
  const std::string axis = "<c:scaling><c:logBase val='10'/></c:scaling>";
  const auto document =
      ReadChartFile(MakeBars("<c:pt idx='0'><c:v>10</c:v></c:pt><c:pt idx='1'><c:v>1000</c:v></c:pt>", axis));
  const std::vector<int> heights = MeasureBars(GetCanvas(*document));
  ASSERT_EQ(heights.size(), 3u);
  EXPECT_GT(heights[1], 0);
  EXPECT_NEAR(heights[2], 3 * heights[1], 3);
  EXPECT_NE(Describe(GetCanvas(*document)).find("[100]"), std::string::npos);
  const auto small =
      ReadChartFile(MakeBars("<c:pt idx='0'><c:v>0</c:v></c:pt><c:pt idx='1'><c:v>0.05</c:v></c:pt>", axis));
  EXPECT_GT(MeasureBars(GetCanvas(*small)).back(), 0) << "a zero, which has no place there, hides no small values";
}

TEST(WordCharts, LongTextsTakeRoomFromTheBars) {
  const std::string values = "<c:pt idx='0'><c:v>1</c:v></c:pt>";
  const auto read = [&](const std::string& line) {
    std::string area = MakeBars(values, "");
    area.replace(
        area.find("<c:catAx>"), 9,
        "<c:catAx><c:title><c:tx><c:rich>" + line + "<a:p><a:r><a:t>Trees</a:t></a:r></a:p></c:rich></c:tx></c:title>");
    const std::string name = "Apples" + std::string(line.empty() ? 0 : 300, 's');
    area.replace(area.find("Apples"), 6, name);
    return ReadChartFile(area);
  };
  const auto short_one = read(""), long_one = read("<a:p><a:r><a:t>Fruit of</a:t></a:r></a:p>");
  const int usual = MeasureBars(GetCanvas(*short_one))[1], low = MeasureBars(GetCanvas(*long_one))[1];
  EXPECT_LT(low, usual);
  EXPECT_GT(low, usual / 4);
  EXPECT_NE(Describe(GetCanvas(*long_one)).find("[Applesss"), std::string::npos) << "names are cut at their end";
  EXPECT_NE(Describe(GetCanvas(*long_one)).find("s\u2026]"), std::string::npos);
}

TEST(WordCharts, LabelsOfBarsStandAtTheirEnds) {
  for (const bool is_inside : {false, true}) {
    std::string area = MakeBars("<c:pt idx='0'><c:v>-7</c:v></c:pt>", "<c:delete/>");
    area.insert(area.find("<c:cat>"), std::string("<c:dLbls><c:dLblPos val='") + (is_inside ? "inEnd" : "outEnd") +
                                          "'/><c:showVal/></c:dLbls>");
    const auto document = ReadChartFile(area);
    int end = 0, label = 0;
    for (const Layout::Element* element = GetCanvas(*document).First(); element; element = element->Next()) {
      const auto& figure = *Layout::As<Layout::Figure>(element);
      for (const auto& shape : figure.shapes)
        if (shape->fill == 0xFF102030) end = shape->points[1].y;
      if (Describe(figure) == "[[-7]]") label = static_cast<int>(figure.matrix.m_v) + figure.size.y / 2;
    }
    EXPECT_EQ(label < end, is_inside) << label << " and " << end;
  }
}

TEST(WordCharts, MissingValuesArentZero) {
  const auto document = ReadChartFile(MakeBars("<c:pt idx='1'><c:v>3</c:v></c:pt>", ""));
  size_t count = 0;
  for (const Layout::Element* element = GetCanvas(*document).First(); element; element = element->Next())
    for (const auto& shape : Layout::As<Layout::Figure>(element)->shapes) count += shape->fill == 0xFF102030;
  EXPECT_EQ(count, 2u) << "the bar, and the key of the legend";
}

TEST(WordCharts, RadarsReachAsFarAsTheirValues) {
  std::string area = MakeBars(
      "<c:pt idx='0'><c:v>4</c:v></c:pt><c:pt idx='1'><c:v>2</c:v></c:pt><c:pt idx='2'><c:v>1</c:v></c:pt>"
      "<c:pt idx='3'><c:v>3</c:v></c:pt>",
      "");
  for (size_t at = 0; (at = area.find("barChart>", at)) != std::string::npos;) area.replace(at, 9, "radarChart>");
  area.insert(area.find("<c:ser>"), "<c:radarStyle val='filled'/>");
  const auto document = ReadChartFile(area);
  std::vector<Layout::Vec> corners;
  for (const Layout::Element* element = GetCanvas(*document).First(); element; element = element->Next())
    for (const auto& shape : Layout::As<Layout::Figure>(element)->shapes)
      if (shape->fill == 0xFF102030) corners = shape->points;  // behind the key of the legend
  ASSERT_EQ(corners.size(), 4u);
  const Layout::Vec middle{corners[0].x, corners[1].y};
  const double one = corners[2].y - middle.y;
  EXPECT_GT(one, 0);
  EXPECT_NEAR(middle.y - corners[0].y, 4 * one, 4);
  EXPECT_NEAR(corners[1].x - middle.x, 2 * one, 4);
  EXPECT_NEAR(middle.x - corners[3].x, 3 * one, 4);
}

TEST(WordCharts, NamesAroundRadarsDontHideEachOther) {
  std::string area = MakeBars("<c:pt idx='0'><c:v>4</c:v></c:pt>", ""), degrees;
  for (size_t at = 0; (at = area.find("barChart>", at)) != std::string::npos;) area.replace(at, 9, "radarChart>");
  for (int i = 2; i < 360; ++i)
    degrees += "<c:pt idx='" + std::to_string(i) + "'><c:v>at " + std::to_string(i) + "</c:v></c:pt>";
  area.insert(area.find("</c:strLit>"), degrees);
  const std::string texts = Describe(GetCanvas(*ReadChartFile(area)));
  size_t count = 0;
  for (size_t at = 0; (at = texts.find("[at ", at)) != std::string::npos; ++at) ++count;
  EXPECT_GT(count, 10u);
  EXPECT_LT(count, 60u);
}

TEST(WordCharts, SeriesHaveTheColoursOfTheStyle) {
  FlowTheme theme;
  theme.colors[static_cast<size_t>(ThemeColor::accent1)] = 0xFF4F81BD;
  theme.colors[static_cast<size_t>(ThemeColor::accent2)] = 0xFFC0504D;
  const auto get = [&](uint32_t style, uint32_t number, uint32_t count) {
    return GetSeriesColor(style, number, count, {theme});
  };
  EXPECT_EQ(get(kUsualChartStyle, 1, 8), 0xFFC0504D);
  EXPECT_EQ(get(3, 1, 3), 0xFF4F81BD) << "the middle one of a single accent";
  const auto sum = [](uint32_t color) { return (color >> 16 & 0xFF) + (color >> 8 & 0xFF) + (color & 0xFF); };
  EXPECT_LT(sum(get(3, 0, 3)), sum(get(3, 1, 3)));
  EXPECT_GT(sum(get(3, 2, 3)), sum(get(3, 1, 3)));
  EXPECT_LT(sum(get(kUsualChartStyle, 6, 8)), sum(get(kUsualChartStyle, 0, 8))) << "the first colour comes again";
}

TEST(WordCharts, NewerFilesHaveTheirStyleTwice) {
  const auto get_color = [](const std::string& style) {
    std::string area = MakeBars("<c:pt idx='0'><c:v>1</c:v></c:pt>", "");
    const size_t look = area.find("<c:spPr>"), end = area.find("<c:cat>");
    const auto document = ReadChartFile(area.erase(look, end - look), style);
    uint32_t color = 0;
    for (const Layout::Element* element = GetCanvas(*document).First(); element; element = element->Next())
      for (const auto& shape : Layout::As<Layout::Figure>(element)->shapes)
        if (shape->points.size() == 4 && shape->fill != 0xFFABCDEF) color = shape->fill;
    return color;
  };
  const std::string plain = "<c:style val='5'/>";
  const std::string both =
      "<mc:AlternateContent xmlns:mc='http://schemas.openxmlformats.org/markup-compatibility/2006'><mc:Choice "
      "Requires='x' xmlns:x='http://schemas.microsoft.com/office/drawing/2007/8/2/chart'><x:style val='105'/>"
      "</mc:Choice><mc:Fallback>" +
      plain + "</mc:Fallback></mc:AlternateContent>";
  EXPECT_EQ(get_color(both), get_color(plain));
  EXPECT_NE(get_color(both), get_color(""));
}

TEST(WordCharts, OddNumbersEnd) {
  const std::string point = "<c:pt idx='0'><c:v>1e308</c:v></c:pt>";
  ReadChartFile(
      MakeBars(point + "<c:pt idx='4294967295'><c:v>-1e308</c:v></c:pt><c:pt idx='1'><c:v>-1e308</c:v></c:pt>", ""));
  ReadChartFile(MakeBars(point, "<c:scaling><c:min val='5'/><c:max val='-5'/></c:scaling><c:majorUnit val='1e-300'/>"));
  ReadChartFile(MakeBars("", "<c:scaling><c:min val='-1e308'/><c:max val='1e308'/></c:scaling>"));
}

}  // namespace
}  // namespace qox::OOXML
