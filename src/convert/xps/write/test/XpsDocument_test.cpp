/*
 * Writes small documents to real packages and looks for pieces of markup in the first page, which
 * shows what becomes paths, glyphs, brushes or pictures. Pages are 300 points high and XPS has 96
 * units per inch, so lengths grow by 4/3 and y is counted from the top: a point at 0,0 is found at
 * 0,400. Further tests cover links, options, the untouched source and failure.
 */
#include "convert/xps/write/XpsDocument.h"

#include <gtest/gtest.h>

#include "convert/pages/test/PageSource.h"
#include "io/packages/ZipFile.h"
#include "io/streams/ReadAllBytes.h"
#include "io/streams/test/TempFolder.h"
#include "pdf/doc/PDFDocInfo.h"
#include "render/draw/PDFRasterizer.h"
#include "tools/content/test/SavedContent.h"

namespace qox::XPS {
namespace {

struct Source : PageSource {
  using PageSource::PageSource;

  // Goes through a complete file for each call, so changes to the source between calls show up in
  // the next result. A part that isn't there gives "missing", which then appears in the message of
  // a failed search.
  std::string GetPart(const char* name, const XpsOptions& options = {}) {
    const Filters::TempFolder folder;
    WriteXps(pdf, folder.Path("a.xps"), options);
    Filters::zip::ZipFile package(folder.Path("a.xps").ConvertToUtf8());
    const auto* const entry = package.FindEntry(name);
    if (!entry) return "missing";
    const std::vector<unsigned char> bytes = Filters::ReadAll(*package.GetEntryStream(*entry));
    return {bytes.begin(), bytes.end()};
  }
  std::string GetPage() { return GetPart("Documents/1/Pages/1.fpage"); }
};

TEST(XpsDocument, ShowsTheSame) {
  // Lengths are those of the content times 4/3: 30 x 15 points become 40 x 20 units, from y = 380
  // to 400. The inner clip is 300 points high, but its markup starts at 360 like the outer one,
  // since clips are intersected. For a group, the opacity goes to the canvas and its path stays
  // opaque.
  const struct {
    const char *content, *markup;
  } kCases[] = {
      {"1 0 0 rg 0 0 30 15 re f", "<Path Fill=\"#FF0000\" Data=\"F1M0,400L40,400L40,380L0,380Z\"/>"},
      {"/T gs 3 w 0 0 m 30 0 l S", "<Path Stroke=\"#7F000000\" StrokeThickness=\"4\" Data=\"F1M0,400L40,400\"/>"},
      {"q 0 0 30 30 re W n q 0 0 15 300 re W n 0 0 60 60 re f Q Q",
       "<Canvas Clip=\"M0,360L40,360L40,400L0,400Z\">\n<Canvas Clip=\"M0,360L20,360L20,400L0,400Z\">\n<Path"},
      {"/T gs /G Do",
       "<Canvas Opacity=\"0.5\">\n<Canvas Clip=\"M0,360L40,360L40,400L0,400Z\">\n<Path Fill=\"#000000\""},
      // Letters that stand on one line are one run, wherever they come from.
      {"BT /F 12 Tf 30 30 Td (A) Tj [(B) -500 (C)] TJ ET",
       "FontRenderingEmSize=\"16\" OriginX=\"40\" OriginY=\"360\" Indices=\";,116.7\" UnicodeString=\"ABC\"/>"},
      {"BT /F 12 Tf 3 Tr 30 30 Td (<) Tj ET", "<Glyphs Fill=\"#00000000\""},
      // A colour that blends with the page is covered with pixels.
      {"0 1 0 rg 0 0 30 30 re f /M gs 1 0 0 rg 0 0 30 30 re f", "<ImageBrush ImageSource="},
  };
  for (const auto& c : kCases) {
    const std::string markup = Source(c.content).GetPage();
    EXPECT_NE(markup.find(c.markup), std::string::npos) << c.content << '\n' << markup;
  }
}

TEST(XpsDocument, LeadsToPagesAndSafeAddresses) {
  // Of the four links, two may lead somewhere. Page numbers in scripts count from 0, so 4 is the
  // fifth page, P5. The sum in the last script must not be taken for its first number, which would
  // give a second P5.
  Source source("",
                "[<</Subtype /Link /Rect [0 0 30 30] /A <</S /URI /URI (https://example.org/?a&b)>> >> "
                "<</Subtype /Link /Rect [0 0 30 30] /A <</S /URI /URI (javascript:alert\\(1\\))>> >> "
                "<</Subtype /Link /Rect [0 0 30 30] /A <</S /JavaScript /JS (this.pageNum = 4; a)>> >> "
                "<</Subtype /Link /Rect [0 0 30 30] /A <</S /JavaScript /JS (this.pageNum = 4 + 1)>> >>]");
  const std::string markup = source.GetPage();
  EXPECT_NE(markup.find("NavigateUri=\"https://example.org/?a&amp;b\""), std::string::npos) << markup;
  EXPECT_NE(markup.find("NavigateUri=\"../FixedDocument_1.fdoc#P5\""), std::string::npos) << markup;
  EXPECT_EQ(markup.find("javascript"), std::string::npos);
  EXPECT_EQ(markup.find("#P5", markup.find("#P5") + 1), std::string::npos);
}

TEST(XpsDocument, LinksWrittenAddressesWhenAsked) {
  // The address is mere text without a link annotation, so by default nothing leads to it. With
  // the option, it also gets the scheme that it lacks.
  Source source("BT /F 12 Tf 30 30 Td (See www.example.org for more) Tj ET");
  EXPECT_EQ(source.GetPage().find("NavigateUri"), std::string::npos);
  const std::string markup = source.GetPart("Documents/1/Pages/1.fpage", {.links_addresses = true});
  EXPECT_NE(markup.find("NavigateUri=\"https://www.example.org\""), std::string::npos) << markup;
}

TEST(XpsDocument, WritesGradientsAsBrushes) {
  // The fill opacity of 0.5 ends up in the stops as 7F. The outer radius of 80 points gives
  // 106.666667 units, and the inner one of 40 lies at 40 / 80 = 0.5. Two stops at that offset make
  // a hard edge, with nothing visible inside, where the shading isn't extended. The last two
  // circles don't contain each other, and their shading becomes a picture.
  const struct {
    const char *shading, *markup;
  } kCases[] = {
      {"/ShadingType 2 /Coords [0 0 300 0] /Extend [true true]",
       "StartPoint=\"0,400\" EndPoint=\"400,400\"><LinearGradientBrush.GradientStops><GradientStop Color=\"#7FFF0000\" "
       "Offset=\"0\"/><GradientStop Color=\"#7F0000FF\" Offset=\"1\"/></"},
      // From the outer circle to the inner one, within which nothing shows.
      {"/ShadingType 3 /Coords [100 100 80 110 100 40] /Extend [true false]",
       "RadiusX=\"106.666667\" RadiusY=\"106.666667\"><RadialGradientBrush.GradientStops>"
       "<GradientStop Color=\"#00000000\" Offset=\"0.5\"/><GradientStop Color=\"#7F0000FF\" Offset=\"0.5\"/>"
       "<GradientStop Color=\"#7FFF0000\" Offset=\"1\"/></"},
      // Circles beside each other
      {"/ShadingType 3 /Coords [100 100 20 200 100 40]", "ImageBrush"},
  };
  for (const auto& c : kCases) {
    Source source("/T gs /S sh");
    // The content names the shading before it exists, so the resource must be added before the
    // page is written.
    source.pdf.GetPage(1).GetResourceDict()->Put(
        "Shading", source.Make("<</S <</ColorSpace /DeviceRGB /Function <</FunctionType 2 /N 1 /Domain [0 1] /C0 [1 0 "
                               "0] /C1 [0 0 1]>> " +
                               std::string(c.shading) + ">> >>"));
    const std::string markup = source.GetPage();
    EXPECT_NE(markup.find(c.markup), std::string::npos) << c.shading << '\n' << markup;
  }
}

// None of this becomes a picture, but for the mask itself.
TEST(XpsDocument, WritesPatternsAndMasksAsBrushes) {
  // A step of 10 points is 13.333333 units, with six decimals in the box of a brush. The second
  // tile has a box of 10 but a step of 5, so its next copy is moved by 6.667. Gradients are tried
  // on a line and on a letter, which both need a path to hold the brush.
  const struct {
    const char *content, *markup;
  } kCases[] = {
      {"/Pattern cs /T scn 0 0 60 60 re f",
       "<Path.Fill><VisualBrush TileMode=\"Tile\" Viewbox=\"0,0,13.333333,13.333333\""},
      // A cell that is larger than its step holds parts of its neighbours.
      {"/Pattern cs /L scn 0 0 60 60 re f", "<Canvas RenderTransform=\"1,0,0,1,-6.667,0\" Clip="},
      {"/Pattern CS /G SCN 9 w 0 0 m 60 60 l S", "<Path.Stroke><LinearGradientBrush"},
      {"/Pattern cs /G scn BT /F 60 Tf 30 30 Td (A) Tj ET", "<Path.Fill><LinearGradientBrush"},
      {"/S gs 0 0 60 60 re f", "<Canvas><Canvas.OpacityMask><ImageBrush"},
  };
  for (const auto& c : kCases) {
    Source source(c.content);
    SDF::Obj* const resources = source.pdf.GetPage(1).GetResourceDict();
    SDF::Obj* const patterns = source.Make(
        "<</G <</PatternType 2 /Shading <</ShadingType 2 /ColorSpace /DeviceRGB /Coords [0 0 300 0] /Function "
        "<</FunctionType 2 /N 1 /Domain [0 1] /C0 [1 0 0] /C1 [0 0 1]>> >> >> >>");
    const char* const tile = "/PatternType 1 /PaintType 1 /TilingType 1 /BBox [0 0 10 10] /Resources <<>> /YStep 10 ";
    patterns->Put("T", source.MakeStream((std::string(tile) + "/XStep 10").c_str(), "1 0 0 rg 0 0 5 5 re f"));
    patterns->Put("L", source.MakeStream((std::string(tile) + "/XStep 5").c_str(), "1 0 0 rg 0 0 5 5 re f"));
    resources->Put("Pattern", patterns);
    SDF::Obj* const mask = source.Make("<</SMask <</S /Alpha>> >>");
    // The mask uses the form that the page already has as its group.
    mask->FindObj("SMask")->Put("G", resources->FindObj("XObject")->FindObj("G"));
    resources->FindObj("ExtGState")->Put("S", mask);
    const std::string markup = source.GetPage();
    EXPECT_NE(markup.find(c.markup), std::string::npos) << c.content << '\n' << markup;
  }
}

TEST(XpsDocument, TextThatIsDrawnStillClips) {
  // Text mode 4 fills the letter and adds it to the clip. The pattern turns the letter into a
  // path, and the black area after it must still be cut to its outline.
  Source source("/Pattern cs /P scn BT /F 60 Tf 4 Tr 30 30 Td (A) Tj ET 0 g 0 0 300 300 re f");
  source.pdf.GetPage(1).GetResourceDict()->Put(
      "Pattern",
      source.Make("<</P <</PatternType 2 /Shading <</ShadingType 2 /ColorSpace /DeviceRGB /Coords [0 0 300 0] "
                  "/Function <</FunctionType 2 /N 1 /Domain [0 1] /C0 [1 0 0] /C1 [0 0 1]>> >> >> >>"));
  const std::string markup = source.GetPage();
  EXPECT_NE(markup.find("Clip=\"F1M"), std::string::npos) << markup;
}

// Also where colours blend, which is drawn
TEST(XpsDocument, KeepsTheSizeOfLargeUnits) {
  // With a user unit of 2, the page is 800 units high and 30 units of content become 80, so the
  // square starts at 720. The drawn picture may begin slightly above, which is why just "71" is
  // expected.
  Source source("0 1 0 rg 0 0 30 30 re f /M gs 1 0 0 rg 0 0 30 30 re f");
  source.pdf.GetPage(1).GetSDFObj()->PutNumber("UserUnit", 2);
  const std::string markup = source.GetPage();
  for (const char* const part : {"Width=\"800\"", "Data=\"F1M0,800L80,800L80,720L0,720Z\"", "Viewport=\"0,71"})
    EXPECT_NE(markup.find(part), std::string::npos) << part << '\n' << markup;
}

TEST(XpsDocument, OverprintsInksWhenAsked) {
  // Cyan over magenta keeps both inks when it overprints. Plain markup can't say that, so a
  // picture on the page shows that the mode took effect.
  Source source("0 1 0 0 k 0 0 30 30 re f /O gs 1 0 0 0 k 0 0 30 30 re f");
  SDF::Obj* const states = source.pdf.GetPage(1).GetResourceDict()->FindObj("ExtGState");
  states->Put("O", source.Make("<</OP true /op true /OPM 1>>"));
  const auto overprints = [&](uint32_t mode) {
    const std::string markup = source.GetPart("Documents/1/Pages/1.fpage", {.overprint = mode});
    return markup.find("ImageBrush") != std::string::npos;
  };
  EXPECT_TRUE(overprints(PDF::PDFRasterizer::e_op_on));
  EXPECT_FALSE(overprints(PDF::PDFRasterizer::e_op_pdfx_on));
  // Has to come after the first checks: the same mode must do nothing until the document says that
  // it is PDF/X.
  PDF::PDFDocInfo(source.doc->GetObj(0)).SetText("GTS_PDFXVersion", u"PDF/X-4");
  EXPECT_TRUE(overprints(PDF::PDFRasterizer::e_op_pdfx_on));
  EXPECT_FALSE(overprints(PDF::PDFRasterizer::e_op_off));
}

TEST(XpsDocument, LeavesTheSourceAlone) {
  // Has blending and an annotation, so that both are drawn while the source is compared before and
  // after.
  Source source("0 0 30 30 re f /M gs 0 0 9 9 re f", "[<</Subtype /Square /F 4 /Rect [90 90 120 120] /C [1 0 0]>>]");
  const std::string before = PDF::WriteDecoded(source.pdf);
  const std::string markup = source.GetPage();
  EXPECT_NE(markup.find("#FF0000"), std::string::npos) << markup;  // the annotation is drawn
  EXPECT_EQ(PDF::WriteDecoded(source.pdf), before);
}

TEST(XpsDocument, KeepsAnOldFileWhenItFails) {
  const Filters::TempFolder folder;
  const UString path = folder.File("a.xps", "old");
  // Without its page tree the document can't be converted. The error must reach the caller, and
  // the file that was there must keep its content.
  PDF::PDFDoc damaged;
  damaged.GetRoot()->Erase("Pages");
  EXPECT_ANY_THROW(WriteXps(damaged, path, {}));
  EXPECT_EQ(folder.Contents("a.xps"), "old");
}

}  // namespace
}  // namespace qox::XPS
