/*
 * Converts small PDFs made in memory, reads the packages back as maps from part name to bytes and
 * looks for exact pieces of markup in them. Source ties a PDF to a temporary folder, so that a
 * test can convert it again with other settings. The stream test drives ConversionMonitor step by
 * step instead, and the last one calls the encoder of quads without a package.
 */
#include <gtest/gtest.h>

#include "convert/pages/test/PageSource.h"
#include "convert/wvp/data/QuadCode.h"
#include "convert/wvp/package/ConversionMonitor.h"
#include "io/packages/ZipFile.h"
#include "io/streams/ReadAllBytes.h"
#include "io/streams/test/TempFolder.h"
#include "tools/content/test/SavedContent.h"

namespace qox::WVP {
namespace {

using Parts = std::map<std::string, std::string>;

Parts ReadParts(const UString& path) {
  Filters::zip::ZipFile package(path.ConvertToUtf8());
  Parts parts;
  for (const auto& entry : package.GetEntries()) {
    const std::vector<unsigned char> bytes = Filters::ReadAll(*package.GetEntryStream(entry));
    parts[entry.name] = {bytes.begin(), bytes.end()};
  }
  return parts;
}

struct Source : PageSource {
  using PageSource::PageSource;
  Parts Convert(const WvpSettings& settings = {}) {
    WriteWvp(pdf, folder.Path("a.wvp"), settings);
    return ReadParts(folder.Path("a.wvp"));
  }
  const Filters::TempFolder folder;
};

// Tests pass parts[name], which makes an empty text for a name that isn't there, so a part that is
// missing fails here as well.
void ExpectIn(const std::string& text, const char* part) {
  EXPECT_NE(text.find(part), std::string::npos) << part << '\n' << text;
}

TEST(WvpPackage, TellsWhichGlyphsAreWords) {
  Source source("BT /F 12 Tf 30 90 Td (Two words) Tj 0 -40 Td (more) Tj ET");
  const std::string before = PDF::WriteDecoded(source.pdf);
  Parts parts = source.Convert();
  // A word is given as its first glyph and how many follow it: "Two" is 0 to 2, the space is glyph
  // 3 and belongs to none, and "words" is 4 to 8. The count goes on in the next line, so "more"
  // begins at 9.
  ExpectIn(parts["Struct/1.xml"], "<L>0:2 4:4</L>");
  ExpectIn(parts["Struct/1.xml"], "<L>9:3</L>");
  ExpectIn(parts["Pages/1.xaml"], "UnicodeString=\"Two words\"");
  ExpectIn(parts["Pages/1.xaml"],
           "<Canvas RenderTransform=\"1.33333333,0,0,-1.33333333,0,400\"><Canvas RenderTransform=");
  ExpectIn(parts["Struct/font.xml"], "<c bbox=\"0:278\"> </c>");
  ExpectIn(parts["Document/FixedDocument.fdoc"],
           "JPGThumbs=\"true\" DefaultMatrix=\"1.33333, 0, 0, -1.33333, 0, 400\"");
  EXPECT_TRUE(parts.contains("Thumbs/1.jpg"));
  // The conversion may not leave changes in the document it was given.
  EXPECT_EQ(PDF::WriteDecoded(source.pdf), before);

  parts = source.Convert({.has_thumbnails = false, .is_compatible = true});
  ExpectIn(parts["Text/1.xml"], "<UnicodeString>Two words\nmore\n</UnicodeString>\n\n<Offsets>0,1,2,-1,4");
  ExpectIn(parts["Text/1.xml"], "<Quads>S,");
  EXPECT_TRUE(parts.contains("Annots.xfdf"));
  EXPECT_FALSE(parts.contains("Thumbs/1.jpg"));
}

TEST(WvpPackage, HasTheAppearancesThatViewersCantDraw) {
  Source source("", "[]");
  SDF::Obj* const stamp = source.doc->AddObj(
      source.Make("<</Type /Annot /Subtype /Stamp /Name /Mine /Rect [30 30 60 60] /F 4 /NM (a)>>")->Clone());
  // Red marks the appearance: the test follows this colour to tell whether the stamp is drawn on
  // the page or in the inner package.
  stamp->PutDict("AP")->Put("N", source.MakeStream("/Subtype /Form /BBox [0 0 9 9]", "1 0 0 rg 0 0 9 9 re f"));
  source.pdf.GetPage(1).AnnotInsert(0, stamp);
  Parts parts = source.Convert();
  ExpectIn(parts["Annot/Annots.xfdf"], "<stamp");
  EXPECT_EQ(parts["Pages/1.xaml"].find("#FF0000"), std::string::npos);
  ASSERT_TRUE(parts.contains("Annot/Appearances.wvp"));
  Parts inner = ReadParts(source.folder.File("b.wvp", parts["Annot/Appearances.wvp"]));
  const std::string id = "qox:Id=\"" + std::to_string(stamp->GetObjNum()) + "-0\"";
  ExpectIn(inner["Document/FixedDocument.fdoc"], id.c_str());
  ExpectIn(inner["Pages/1.xaml"], "#FF0000");

  parts = source.Convert({.annots = WvpSettings::drawn});
  ExpectIn(parts["Pages/1.xaml"], "#FF0000");

  stamp->Erase("Subtype");  // a damaged annotation costs itself only
  EXPECT_FALSE(source.Convert().contains("Annot/Appearances.wvp"));
}

TEST(WvpPackage, IsEncryptedOrFails) {
  const Source source("");
  EXPECT_ANY_THROW(WriteWvp(source.pdf, source.folder.Path("a"), {.is_folder = true, .password = "secret"}));
}

// The names of fonts are new each time.
TEST(WvpPackage, IsTheSameAsAStream) {
  // A page without text has no fonts, so both conversions give equal parts and can be compared
  // whole.
  Source source("0 0 30 30 re f");
  source.pdf.PagePushBack(source.pdf.PageCreate(Rect(0, 0, 600, 300)));
  ConversionMonitor monitor(source.pdf, {});
  EXPECT_ANY_THROW(monitor.TakeStream());
  while (monitor.Next()) {
  }
  const std::unique_ptr<Filters::Filter> stream = monitor.TakeStream();
  const std::vector<unsigned char> bytes = Filters::ReadAll(*stream);
  EXPECT_EQ(monitor.GetProgress(), 100U);
  // The first call handed the stream over, so a second one has nothing to give.
  EXPECT_FALSE(monitor.TakeStream());
  EXPECT_EQ(ReadParts(source.folder.File("b.wvp", std::string(bytes.begin(), bytes.end()))), source.Convert());
}

TEST(WvpPackage, EncodesThePlacesOfLetters) {
  const auto box = [](double x, double y) { return ToQuad({x, y, x + 5, y - 10}, {}); };
  const Quad turned{{{0, 0}, {0, 5}, {10, 5}, {10, 0}}};
  const Quad letters[] = {box(0, 20), box(5, 20.5), box(0, 50), turned, turned};
  // The first two boxes share the heights 20 and 10, though the second lies half a unit off; only
  // their x ranges follow, 0 to 5 and 5 to 10. The box alone in its line has all four numbers
  // after R, and the turned ones have eight each after a single Q.
  EXPECT_EQ(EncodeQuads(letters), "S,20,10,0,5,5,10,R,0,50,5,40,Q,0,0,0,5,10,5,10,0,0,0,0,5,10,5,10,0");
}

}  // namespace
}  // namespace qox::WVP
