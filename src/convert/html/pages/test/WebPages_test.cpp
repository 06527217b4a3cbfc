/*
 * Converts small PDFs, made from content streams, into a temporary folder and looks for pieces of
 * markup or for file names in the result. The cases show which text stays visible, which becomes
 * transparent above a picture, and what links, fonts and options do to the output. Most expected
 * strings are exact, so a change to the order of attributes or to the rounding of numbers shows up
 * here.
 */
#include "convert/html/pages/WebPages.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "convert/pages/test/PageSource.h"
#include "io/streams/test/TempFolder.h"

namespace qox::HTML {
namespace {

// Returns the first page alone. Tests that look at fonts, file names or the report keep a folder
// of their own.
std::string GetPage(const PageSource& source, const HtmlOptions& options = {}) {
  const Filters::TempFolder folder;
  WriteWebPages(source.pdf, folder.Path("web"), options);
  return folder.Contents("web/cover.xhtml");
}

// Places are points times 64: 30 points from the left are 1920px. The bottom is 1920 - 153.6 =
// 1766.4px, which is 0.2 of the 12 point size below the baseline. In a TJ array, 50 moves the next
// letter back by 50/1000 em, hence the margin of -0.05em, and -300 leaves a blank of 0.3em. The
// container's 001_00 is page 1 and picture 0, padded as in PageNames.
TEST(WebPages, KeepTextAsText) {
  const struct {
    const char *content, *markup;
  } kCases[] = {
      {"BT /F 12 Tf 30 30 Td (A<) Tj ET",
       "<span class=\"s1 f0 fs0\" style=\"color:black;left:1920px;bottom:1766.4px;\">A&lt;</span>"},
      // Pieces of a line become one text. Small gaps move the next letter, larger ones are blanks.
      {"BT /F 12 Tf 30 30 Td [(A) 50 (V) -300 (a)] TJ ET",
       "A<b style=\"margin-left:-0.05em\"></b>V<i style=\"width:0.3em\"> </i>a</span>"},
      {"BT /F 12 Tf 30 30 Td (A) Tj 100 0 Td (B) Tj ET", "A</span>\n<span"},
      {"BT /F 12 Tf 30 30 Td (A) Tj 1 0 0 rg (B) Tj 0 g (C) Tj ET", "A<span style=\"color:red;\">B</span>C</span>"},
      {"BT /F 12 Tf 0 1 -1 0 30 30 Tm (A) Tj ET", "class=\"s1 f0 fs0 t0\""},
      // Text that would look different on top is part of the picture, and can still be found.
      {"BT /F 12 Tf 30 30 Td (A) Tj ET 1 0 0 rg 0 0 99 99 re f", "color:transparent;"},
      {"/T gs BT /F 99 Tf 30 30 Td (A) Tj ET", "color:transparent;"},
      {"q 0 0 35 300 re W n BT /F 99 Tf 30 30 Td (A) Tj ET Q", "color:transparent;"},
      {"1 0 0 rg 72 72 72 36 re f", "<div id=\"ImageContainer001_00\"><img width=\"72\" height=\"36\""},
  };
  for (const auto& c : kCases) {
    const std::string page = GetPage(PageSource(c.content));
    EXPECT_NE(page.find(c.markup), std::string::npos) << c.content << '\n' << page;
  }
}

// Books that TeX made for old printers have only such letters.
TEST(WebPages, HaveTextOfGlyphsThatAreDrawn) {
  PageSource source("BT /F 12 Tf 30 30 Td (A) Tj ET");
  SDF::Obj* const font = source.Make(
      "<</Type /Font /Subtype /Type3 /FontMatrix [.001 0 0 .001 0 0] /FontBBox [0 0 600 600] /FirstChar 65 /LastChar "
      "65 /Widths [600] /Encoding <</Differences [65 /A]>> >>");
  // A stream can't stand inside the dictionary's text above, so the glyph is added afterwards. It
  // is 600 units wide, which the font matrix makes 0.6 em, or 7.2 points at size 12.
  font->PutDict("CharProcs")->Put("A", source.MakeStream("", "600 0 d0 0 0 600 600 re f"));
  // The content asks for /F, so the new font has to take that name in the page's resources.
  source.pdf.GetPage(1).GetSDFObj()->FindObj("Resources")->FindObj("Font")->Put("F", font);
  const std::string page = GetPage(source);
  // The letter is in the page twice: drawn in the picture, and as transparent text above it that
  // can be searched.
  EXPECT_NE(page.find("color:transparent;"), std::string::npos) << page;
  EXPECT_NE(page.find(">A</span>"), std::string::npos) << page;
  EXPECT_NE(page.find("<img"), std::string::npos) << page;
}

// The font has a ligature for letters with joiners, so that readers find the letters.
TEST(WebPages, KeepTheLettersOfLigatures) {
  PageSource source("BT /F 12 Tf 30 30 Td (ABC) Tj ET");
  SDF::Obj* const font = source.pdf.GetPage(1).GetSDFObj()->FindObj("Resources")->FindObj("Font")->FindObj("F");
  // Code 0x42, the B of the content, now stands for two letters, U+0074 and U+0069. The page has
  // to show them with the joiner U+200D between them, and the font needs a ccmp feature that turns
  // the three into one glyph.
  font->Put("ToUnicode", source.MakeStream("",
                                           "begincmap 1 begincodespacerange <00> <ff> endcodespacerange "
                                           "1 beginbfchar <42> <00740069> endbfchar endcmap"));
  const Filters::TempFolder folder;
  WriteWebPages(source.pdf, folder.Path("web"), {});
  const std::string page = folder.Contents("web/cover.xhtml");
  EXPECT_NE(page.find(">At\u200DiC</span>"), std::string::npos) << page;
  EXPECT_NE(folder.Contents("web/fonts/f0generic.otf").find("ccmp"), std::string::npos);
}

// No JPEG picture is so high.
TEST(WebPages, HaveTheirTextWithoutAGround) {
  const PageSource source("1 0 0 rg 0 0 20 14400 re f 0 g BT /F 12 Tf 5 30 Td (A) Tj ET");
  source.pdf.GetPage(1).GetSDFObj()->PutRect("MediaBox", 0, 0, 20, 14400);
  HtmlOptions options;
  // 14400 points at 400 DPI are 80000 rows, and a JPEG ends at 65535. At about 111 pixels a row
  // they are some 8.9 million pixels, so the limit set next gives no reason to cut them into lower
  // pictures.
  options.resolution = 400;
  options.most_pixels = 100'000'000;
  const std::string page = GetPage(source, options);
  EXPECT_EQ(page.find("<img"), std::string::npos);
  EXPECT_NE(page.find("color:black;"), std::string::npos) << page;
}

// Without links_web the page has no links at all. With it, an address that lacks a scheme gets
// https, an address in the page's text becomes a link too, and the script's address leaves no
// trace.
TEST(WebPages, LeadToPlacesThatRunNothing) {
  const char* const links =
      "[<</Subtype /Link /Rect [0 0 30 30] /A <</S /URI /URI (example.org/?a&b)>> >> "
      "<</Subtype /Link /Rect [0 0 30 30] /A <</S /URI /URI (javascript:alert\\(1\\))>> >>]";
  const PageSource source("BT /F 12 Tf 30 90 Td (www.example.com) Tj ET", links);
  HtmlOptions options;
  EXPECT_EQ(GetPage(source).find("<a "), std::string::npos);
  options.links_web = true;
  const std::string page = GetPage(source, options);
  EXPECT_NE(page.find("<a class=\"qox_link\" href=\"https://example.org/?a&amp;b\" "
                      "style=\"left:0px;bottom:0px;width:30px;height:30px;\">"),
            std::string::npos)
      << page;
  EXPECT_NE(page.find("href=\"https://www.example.com\""), std::string::npos);
  EXPECT_EQ(page.find("javascript"), std::string::npos);
}

TEST(WebPages, ShareTheirFilesAndChangeNothing) {
  PageSource source("BT /F 12 Tf 30 30 Td (A) Tj ET 0 0 9 9 re f",
                    "[<</Subtype /Square /Rect [0 0 30 30] /AP <</N 99 0 R>> >>]");
  // This page is empty, so the list below has a page002 but no picture for it.
  source.pdf.PagePushBack(source.pdf.PageCreate(Rect(0, 0, 300, 150)));
  const Filters::TempFolder folder;
  HtmlOptions options;
  options.report = folder.Path("fonts.xml");
  // Neither a nor b exists yet, so both have to be made.
  WriteWebPages(source.pdf, folder.Path("a/b"), options);
  EXPECT_EQ(folder.Run("cd a/b; find . -type f | sort"),
            "./cover.xhtml\n./css/FontSrc.css\n./css/Styles.css\n./fonts/f0generic.otf\n./images/bg001_00.jpg\n"
            "./page002.xhtml\n");
  EXPECT_NE(folder.Contents("fonts.xml").find("<font name=\"Helvetica\" html_id=\"f0\" embedded=\"false\">"),
            std::string::npos);
  // The square is drawn into the picture, yet the document must keep its annotation.
  EXPECT_EQ(source.pdf.GetPage(1).GetNumAnnots(), 1u);
  folder.File("file", "");
  EXPECT_THROW(WriteWebPages(source.pdf, folder.Path("file"), {}), Common::Exception);
}

// Fractions are cut: 55.9 is read as 55, and a quality of 100.5 passes where 101 throws. A
// resolution of zero and a string in place of a number throw, too.
TEST(HtmlOptions, MustFit) {
  TextObjects objects;
  EXPECT_EQ(ReadHtmlOptions(objects.Make("<</DPI 55.9 /JPEG_QUALITY 100.5>>")).resolution, 55);
  for (const char* const wrong : {"<</JPEG_QUALITY 101>>", "<</DPI 0>>", "<</SCALE (1)>>"})
    EXPECT_THROW(ReadHtmlOptions(objects.Make(wrong)), Common::Exception) << wrong;
}

}  // namespace
}  // namespace qox::HTML
