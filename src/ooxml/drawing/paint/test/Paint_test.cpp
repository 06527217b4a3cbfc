/*
 * Tests of themes, colours, gradients and patterns, which start from small pieces of theme XML or
 * from values built in place. Parse wraps a piece in a theme element, InFormats puts fills and
 * lines where the format scheme has them, and ResolveText takes a single colour through both and
 * back out as ARGB. The expected colours are exact, so a change in rounding anywhere on that path
 * shows up here.
 */
#include <gtest/gtest.h>

#include "io/schema/Tree.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "io/streams/ExtBufInputFilter.h"
#include "ooxml/drawing/paint/FlowTheme.h"
#include "ooxml/drawing/paint/PatternPicture.h"

namespace qox::OOXML {
namespace {

// The content is that of a theme.
XML::Tree Parse(const std::string& content) {
  // The root binds the prefix a, so that the tests can write their elements without declaring it.
  const std::string text =
      "<a:theme xmlns:a='http://schemas.openxmlformats.org/drawingml/2006/main'>" + content + "</a:theme>";
  Filters::ExtBufInputFilter bytes(reinterpret_cast<const unsigned char*>(text.data()), text.size());
  Filters::FilterReader reader(bytes);
  return XML::Tree(reader);
}

// Elements stand where the schema knows them.
std::string InFormats(const std::string& fills, const std::string& lines = "", const std::string& backgrounds = "") {
  return "<a:themeElements><a:fmtScheme><a:fillStyleLst>" + fills + "</a:fillStyleLst><a:lnStyleLst>" + lines +
         "</a:lnStyleLst><a:bgFillStyleLst>" + backgrounds + "</a:bgFillStyleLst></a:fmtScheme></a:themeElements>";
}

// Wraps the colour in a solid fill, the first and sole one of the theme, and asks for it by its
// number, which counts from 1.
uint32_t ResolveText(const std::string& color, const ColorContext& context) {
  const XML::Tree tree = Parse(InFormats("<a:solidFill>" + color + "</a:solidFill>"));
  // The theme is a temporary that lives until the end of this statement, so the pointer from
  // GetFill must be used within it and not kept.
  return GetPlainColor(*FlowTheme(tree.Root()).formats.GetFill(1), context);
}

TEST(DrawingPaint, TransformsChangeColors) {
  struct Case {
    std::string transform, value;
    std::array<uint32_t, 3> results;  // of the colours below, worked out apart from this code
  };
  // Shares are in thousandths of a percent: alpha 40000 is 0.4 * 255 = 102, or 66 in hex. Hues are
  // in 60000ths of a degree: 7200000 is 120 degrees, which turns 4472C4 into the green 44C444. The
  // red, green and blue rows work on linear light, so half of it is BB and not 80. Channels that a
  // transform doesn't name may still come back one step off, as 31 does as 32.
  const Case cases[] = {
      {"alpha", "40000", {0x664472C4, 0x66ED7D31, 0x66808080}},
      {"alphaMod", "50000", {0x7F4472C4, 0x7FED7D31, 0x7F808080}},
      {"alphaOff", "-20000", {0xCC4472C4, 0xCCED7D31, 0xCC808080}},
      {"red", "50000", {0xFFBB72C4, 0xFFBB7D32, 0xFFBB8080}},
      {"redMod", "50000", {0xFF2E72C4, 0xFFAE7D32, 0xFF5C8080}},
      {"redOff", "30000", {0xFFA172C4, 0xFFFF7D32, 0xFFBE8080}},
      {"green", "25000", {0xFF4588C4, 0xFFED8832, 0xFF808880}},
      {"greenMod", "200000", {0xFF459DC4, 0xFFEDAB32, 0xFF80AF80}},
      {"greenOff", "-10000", {0xFF454BC4, 0xFFED5C32, 0xFF806080}},
      {"blue", "100000", {0xFF4572FF, 0xFFED7DFF, 0xFF8080FF}},
      {"blueMod", "30000", {0xFF457271, 0xFFED7D16, 0xFF808047}},
      {"blueOff", "5000", {0xFF4572CB, 0xFFED7D4F, 0xFF80808C}},
      {"comp", "0", {0xFFC49644, 0xFF31A1ED, 0xFF808080}},
      {"gamma", "0", {0xFF8DB2E3, 0xFFF7BA79, 0xFFBCBCBC}},
      {"gray", "0", {0xFF6E6E6E, 0xFF8F8F8F, 0xFF808080}},
      {"inv", "0", {0xFFF8EBB2, 0xFF6DE7FB, 0xFFE5E5E5}},
      {"invGamma", "0", {0xFF0F2B8D, 0xFFD83408, 0xFF373737}},
      {"hue", "7200000", {0xFF44C444, 0xFF31ED31, 0xFF808080}},
      {"hueMod", "150000", {0xFFC4448A, 0xFFEDA231, 0xFF808080}},
      {"hueOff", "18000000", {0xFF44C495, 0xFFED31A2, 0xFF808080}},
      {"sat", "100000", {0xFF0961FF, 0xFFFF7A1F, 0xFFFF0101}},
      {"satMod", "50000", {0xFF647BA4, 0xFFBE8660, 0xFF808080}},
      {"satOff", "20000", {0xFF2B6BDD, 0xFFFF7A1F, 0xFF996767}},
      {"lum", "30000", {0xFF254174, 0xFF8D400C, 0xFF4D4D4D}},
      {"lumMod", "75000", {0xFF2F5597, 0xFFC55A11, 0xFF606060}},
      {"lumOff", "40000", {0xFFDFE7F5, 0xFFFDF3ED, 0xFFE6E6E6}},
      {"shade", "67000", {0xFF385FA3, 0xFFC76826, 0xFF6A6A6A}},
      {"tint", "60000", {0xFFC0CFEB, 0xFFF9D3B9, 0xFFD4D4D4}},
  };
  // A theme without XML is enough here, as the colours are given as plain RGB.
  const FlowTheme theme;
  const std::array<std::string, 3> colors{"4472C4", "ED7D31", "808080"};
  for (const auto& [transform, value, results] : cases)
    for (size_t i = 0; i < colors.size(); ++i)
      EXPECT_EQ(ResolveText("<a:srgbClr val='" + colors[i] + "'><a:" + transform + " val='" + value + "'/></a:srgbClr>",
                            {theme}),
                results[i])
          << transform << ' ' << colors[i];
}

// Takes one colour through each kind of element that can state it. An element that is no colour
// gives 0, which is fully transparent.
TEST(DrawingPaint, ColorsHaveManyNames) {
  FlowTheme theme;
  // Both the theme and the map are changed, so that tx1 gives 123456 only if it goes through the
  // map to light2. The case of dk1 shows that a direct name passes the map by and stays black.
  theme.colors[static_cast<size_t>(ThemeColor::light2)] = 0xFF123456;
  ColorMap map = kUsualColorMap;
  map[1] = ThemeColor::light2;  // tx1
  const std::pair<std::string, uint32_t> cases[] = {
      {"<a:schemeClr val='tx1'/>", 0xFF123456},
      {"<a:schemeClr val='dk1'/>", 0xFF000000},
      {"<a:schemeClr val='accent2'><a:alpha val='50%'/></a:schemeClr>", 0x7FED7D31},
      {"<a:schemeClr val='phClr'><a:lumMod val='50000'/></a:schemeClr>", 0xFF800000},
      {"<a:prstClr val='medOrchid'/>", 0xFFBA55D3},
      {"<a:prstClr val='dkBlue'/>", 0xFF00008B},
      {"<a:sysClr val='window'/>", 0xFFFFFFFF},
      {"<a:scrgbClr r='100000' g='0' b='50%'/>", 0xFFFF007F},
      {"<a:hslClr hue='0' sat='0' lum='50%'/>", 0xFF808080},
      {"<a:nothing/>", 0},
  };
  // The last member of the context is the placeholder that phClr stands for: red at half its
  // luminance is 800000. Half of an scrgbClr channel is expected as 7F, unlike the BB that the red
  // transform gives for the same share.
  for (const auto& [text, color] : cases) EXPECT_EQ(ResolveText(text, {theme, map, 0xFFFF0000}), color) << text;
}

// Fills are found by number: from 1 in the list of fills and from 1001 in that of the backgrounds.
// The fill that draws nothing holds number 1, so that the solid one stays number 2.
TEST(DrawingPaint, ThemesKeepTheNumbersOfTheirFills) {
  const std::string color = "<a:schemeClr val='phClr'/>", solid = "<a:solidFill>" + color + "</a:solidFill>";
  // The stops of the gradient are out of order on purpose of the case: the one at 100000 comes
  // before the one at 0.
  const XML::Tree tree = Parse(InFormats(
      "<a:noFill/>" + solid + "<a:gradFill><a:gsLst><a:gs pos='100000'>" + color +
          "</a:gs><a:gs pos='0'><a:srgbClr val='000000'/></a:gs></a:gsLst></a:gradFill>",
      "<a:ln w='12700' cap='rnd'>" + solid + "</a:ln><a:ln w='25400'><a:prstDash val='dash'/><a:miter/></a:ln>",
      solid));
  const FlowTheme theme(tree.Root());
  const ColorContext colors{.theme = theme, .placeholder = 0xFFFF0000};
  // The plain colour of the gradient is the mean of its ends: red 255 and 0 give 127.5, which is
  // rounded to 80 in hex.
  const std::pair<uint32_t, uint32_t> cases[] = {{1, 0}, {2, 0xFFFF0000}, {3, 0xFF800000}, {1001, 0xFFFF0000}};
  for (const auto& [index, plain] : cases) {
    ASSERT_NE(theme.formats.GetFill(index), nullptr) << index;
    EXPECT_EQ(GetPlainColor(*theme.formats.GetFill(index), colors), plain) << index;
  }
  // These are the numbers just outside both lists, where a null pointer is due and not a
  // neighbour.
  for (const uint32_t index : {0, 4, 1000, 1002}) EXPECT_EQ(theme.formats.GetFill(index), nullptr) << index;

  // The second line states a width and a join, which replace those of the first. It has neither
  // cap nor fill, so the round cap and the placeholder's red must survive from the first.
  FlowOutline line = *theme.formats.GetLine(1);
  LayOver(line, *theme.formats.GetLine(2));
  EXPECT_EQ(line.width, 25400);
  EXPECT_EQ(line.join, XML::a::el::miter);
  EXPECT_EQ(line.cap, XML::tok::rnd);
  EXPECT_EQ(GetPlainColor(*line.fill, colors), 0xFFFF0000);
}

// The last stop of a path that follows the shape is expected at 0.7071, or 1 / sqrt(2), which is
// the ratio of half the side of a square to half its diagonal. A circle keeps its last stop at 1.
TEST(DrawingPaint, GradientsThatFollowTheirShapeEndAtItsSides) {
  const std::pair<std::string, double> cases[] = {{"circle", 1}, {"shape", 0.7071}};
  for (const auto& [path, end] : cases) {
    const XML::Tree tree =
        Parse(InFormats("<a:gradFill><a:gsLst><a:gs pos='0'/><a:gs pos='100000'/></a:gsLst><a:path path='" + path +
                        "'/></a:gradFill>"));
    const FlowTheme theme(tree.Root());
    EXPECT_NEAR(std::get<FlowGradientFillProperties>(*theme.formats.GetFill(1)).stops.at(1).position, end, 1e-4);
  }
}

TEST(DrawingPaint, PatternsArePictures) {
  const FlowTheme theme;
  // Half of the pattern is red and half white, so the blended colour has 127.5 in green and blue,
  // rounded to 80 in hex.
  const FlowPatternFillProperties pattern{{0xFFFF0000, {}, {}}, {0xFFFFFFFF, {}, {}}, XML::tok::pct50};
  const PatternTile tile = BuildPatternImage(pattern, {theme});
  // The extra parentheses keep the preprocessor from splitting the macro's argument at the comma
  // within the braces.
  EXPECT_EQ(tile.size, (Layout::Vec{63, 63}));
  // Two builds of the same pattern must agree on the key, as pictures are told apart by it.
  EXPECT_EQ(tile.source->key, BuildPatternImage(pattern, {theme}).source->key);
  EXPECT_GT(tile.source->open()->GetTotalSize(), 50u);
  EXPECT_EQ(GetBlendedColor(pattern, {theme}), 0xFFFF8080);
}

}  // namespace
}  // namespace qox::OOXML
