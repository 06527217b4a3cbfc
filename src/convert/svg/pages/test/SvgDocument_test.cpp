/*
 * Writes small pages to a temporary folder and searches the files for pieces of the expected
 * markup. Most tests go through GetPage, which returns the SVG of a single page; the one for file
 * names calls the writer itself, and the one for options only reads them from PDF objects.
 */
#include "convert/svg/pages/SvgDocument.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "convert/pages/test/PageSource.h"
#include "io/streams/test/TempFolder.h"

namespace qox::SVG {
namespace {

// Flattening and thumbnails are off whatever the caller passes; other options are kept.
std::string GetPage(const PageSource& source, SvgOptions options = {}) {
  const Filters::TempFolder folder;
  options.flattening = SvgOptions::off;
  options.has_thumbnails = false;
  WriteSvg(source.pdf, folder.Path("a.svg"), options);
  return folder.Contents("a.svg");
}

// The page is 300 high and SVG counts from the top, so a rectangle from 0 to 15 runs from 300 to
// 285. Clips of 30 by 30 and 15 by 300 leave 15 by 30, which starts at 270.
TEST(SvgDocument, ShowsTheSame) {
  // In the line of text, -500 moves C by 500 / 1000 * 12 = 6 to the right. The gap from 46.008 to
  // 52.008 becomes a space with a position of its own.
  const struct {
    const char *content, *markup;
  } kCases[] = {
      {"1 0 0 rg 0 0 30 15 re f", ".ps00 { fill:#FF0000; }"},
      {"1 0 0 rg 0 0 30 15 re f", "<path class=\"ps00\" d=\"M0,300L30,300L30,285L0,285Z\"/>"},
      // Rectangles that clip become one, and what lies in the same one shares a group.
      {"q 0 0 30 30 re W n q 0 0 15 300 re W n 0 0 60 60 re f 0 0 9 9 re f Q Q",
       "<g id=\"q2\" clip-path=\"url(#clp1)\">\n<path class=\"ps00\" d=\"M0,300L60,300L60,240L0,240Z\"/>\n<path"},
      {"q 0 0 30 30 re W n q 0 0 15 300 re W n 0 0 60 60 re f Q Q",
       "<clipPath id=\"clp1\"><rect x=\"0\" y=\"270\" width=\"15\" height=\"30\"/></clipPath>"},
      {"/T gs /G Do", "opacity=\"0.5\">"},
      {"/M gs 0 0 30 30 re f", "<g id=\"q1\" style=\"mix-blend-mode:multiply\">"},
      // Letters that stand on one line are one text, wherever they come from.
      {"BT /F 12 Tf 30 30 Td (A) Tj [(B) -500 (C)] TJ ET",
       "<text x=\"30,38.004,46.008,52.008\" y=\"270\" class=\"ps00 ps20\">AB C<"},
      {"BT /F 12 Tf 0 1 -1 0 30 30 Tm (<) Tj ET", "transform=\"matrix(0 -1 1 0 30 270)\" x=\"0\" y=\"0\""},
      {"BT /F 12 Tf 3 Tr 30 30 Td (A) Tj ET", ".ps00 { fill:none; }"},
  };
  for (const auto& c : kCases) {
    const std::string markup = GetPage(PageSource(c.content));
    EXPECT_NE(markup.find(c.markup), std::string::npos) << c.content << '\n' << markup;
  }
}

TEST(SvgDocument, ReplacesHalvesOfSurrogatePairs) {
  PageSource source("BT /F 12 Tf 30 30 Td (ABC) Tj ET");
  SDF::Obj* const font = source.pdf.GetPage(1).GetSDFObj()->FindObj("Resources")->FindObj("Font")->FindObj("F");
  // A and B each map to one half of a pair. Though they would make a pair together, each is
  // replaced on its own, while C has no entry and stays.
  font->Put("ToUnicode", source.MakeStream("",
                                           "begincmap 1 begincodespacerange <00> <ff> endcodespacerange "
                                           "2 beginbfchar <41> <D800> <42> <DC00> endbfchar endcmap"));
  SvgOptions options;
  options.has_fonts = false;
  const std::string markup = GetPage(source, options);
  EXPECT_NE(markup.find(">&#xFFFD;&#xFFFD;C</text>"), std::string::npos) << markup;
}

TEST(SvgDocument, DrawsAnnotationsThatHaveNoAppearance) {
  // The link has a colour but no appearance stream, and the page has no content, so the red stroke
  // can only come from the annotation.
  const std::string markup = GetPage(PageSource("", "[<</Subtype /Link /Rect [0 0 30 30] /C [1 0 0]>>]"));
  EXPECT_NE(markup.find("stroke:#FF0000;"), std::string::npos) << markup;
}

TEST(SvgDocument, LeadsToSafeAddresses) {
  const std::string markup =
      GetPage(PageSource("",
                         "[<</Subtype /Link /Rect [0 0 30 30] /A <</S /URI /URI (example.org/?a&b)>> >> "
                         "<</Subtype /Link /Rect [0 0 30 30] /A <</S /URI /URI (javascript:alert\\(1\\))>> >>]"));
  // An address without a scheme gets https, and its ampersand is escaped for XML.
  EXPECT_NE(markup.find("<a xlink:href=\"https://example.org/?a&amp;b\">"), std::string::npos) << markup;
  // Searches the whole file, so the script may not turn up in any other place either.
  EXPECT_EQ(markup.find("javascript"), std::string::npos);
}

TEST(SvgDocument, WritesWhatIsAskedFor) {
  PageSource source("BT /F 12 Tf 30 30 Td (A) Tj ET");
  // With a second page the names get page numbers, unlike the single "a.svg" that GetPage reads.
  source.pdf.PagePushBack(source.pdf.PageCreate(Rect(0, 0, 300, 150)));
  const Filters::TempFolder folder;
  WriteSvg(source.pdf, folder.Path("a #1.svg"), {});
  for (const char* const name : {"a #1-1.svg", "a #1-2.svg", "a #1-2_thumb.jpg", "a #1.css", "a #1_fnt0.otf"})
    EXPECT_FALSE(folder.Contents(name).empty()) << name;
  // The space and the # stay in file names but must be escaped in references, where # would begin
  // a fragment.
  EXPECT_NE(folder.Contents("a #1.css").find("src:url(\"./a%20%231_fnt0.otf\")"), std::string::npos);
  EXPECT_NE(folder.Contents("a #1.xml").find("<page id=\"2\" href=\"a%20%231-2.svg\" width=\"300\" height=\"150\">"),
            std::string::npos);
  SvgOptions options;
  options.embeds_fonts = true;
  EXPECT_NE(GetPage(PageSource("BT /F 12 Tf 30 30 Td (A) Tj ET"), options).find("src:url(data:font/otf;base64,"),
            std::string::npos);
}

TEST(SvgOptions, OnlySwitchesMayBeOfAnotherKind) {
  TextObjects objects;
  // A number isn't taken for a switch: NOTHUMBS is ignored and the thumbnails stay. An unknown
  // name for the flattening doesn't throw, but a number does.
  EXPECT_TRUE(ReadSvgOptions(objects.Make("<</NOTHUMBS 1 /FLATTEN_CONTENT /foo>>")).has_thumbnails);
  EXPECT_EQ(ReadSvgOptions(objects.Make("<</FLATTEN_CONTENT false>>")).flattening, SvgOptions::off);
  EXPECT_THROW(ReadSvgOptions(objects.Make("<</FLATTEN_CONTENT 1>>")), Common::Exception);
  EXPECT_THROW(ReadSvgOptions(objects.Make("<</THUMB_SIZE true>>")), Common::Exception);
}

}  // namespace
}  // namespace qox::SVG
