// What is kept from page to page must never show where it no longer holds.
#include "render/draw/PDFDraw.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <csignal>

#include "io/streams/test/TempFolder.h"
#include "pdf/doc/PDFDoc.h"
#include "sdf/doc/Document.h"
#include "sdf/history/UndoHistory.h"
#include "sdf/save/Save.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF {
namespace {

// Copies the pixels, so that pictures from successive drawings with the same PDFDraw can be
// compared whole.
std::string Look(PDFDraw& draw, const PDFDoc& doc) {
  const PDFDraw::Bitmap bitmap = draw.GetBitmap(doc.GetPage(1), PDFDraw::e_rgb, false, true);
  return {reinterpret_cast<const char*>(bitmap.data), size_t{bitmap.stride} * bitmap.height};
}

// Saves to memory and reads back, which gives a document with objects of its own and without the
// history of the first.
PDFDoc Reopen(const PDFDoc& doc) {
  const auto file = SDF::SaveToBuffer(doc.GetDocument(), 0, "%PDF-1.7");
  return PDFDoc::CreateFromBuffer(file.data(), file.size());
}

// One page with one resource, /R
PDFDoc MakePage(const std::string& content, const char* category, const char* entries, const char* data) {
  // With `data` the resource is a stream and `entries` go into its dictionary; without it
  // `entries` are the whole object. A null category leaves the page without resources. The result
  // is reopened, so that its objects come from a file as in real use.
  PDFDoc doc;
  TextObjects objects;
  objects.doc = doc.GetHandle();
  Page page = doc.PageCreate(Rect(0, 0, 40, 40));
  page.GetSDFObj()->Put("Contents", objects.MakeStream("", content));
  if (category) {
    SDF::Obj* const resource = data ? objects.MakeStream(entries, data) : objects.Make(entries);
    page.GetSDFObj()->PutDict("Resources")->PutDict(category)->Put("R", resource);
  }
  doc.PagePushBack(page);
  return Reopen(doc);
}

TEST(PDFDraw, AFailedExportLeavesTheOldFile) {
  // By default this signal ends the process when a file grows beyond the limit. Ignored, it lets
  // the write fail with an error that the export can report.
  signal(SIGXFSZ, SIG_IGN);
  const PDFDoc doc = MakePage("0 0 20 20 re f", nullptr, nullptr, nullptr);
  const Filters::TempFolder folder;
  const UString path = folder.File("page", "old");
  PDFDraw draw;
  rlimit limit;
  getrlimit(RLIMIT_FSIZE, &limit);
  for (const char* format : {"PNG", "TIFF", "JPEG", "BMP", "RAW"}) {
    rlimit small = limit;
    // Only the soft limit is lowered, so it may be raised again. No picture in these formats fits
    // into 50 bytes.
    small.rlim_cur = 50;
    setrlimit(RLIMIT_FSIZE, &small);
    EXPECT_ANY_THROW(draw.Export(doc.GetPage(1), path, format, nullptr)) << format;
    // Restored before the check, so that nothing else in the process runs into the limit.
    setrlimit(RLIMIT_FSIZE, &limit);
    EXPECT_EQ(folder.Contents("page"), "old") << format;
  }
  // No half-written file may stay beside the old one.
  EXPECT_EQ(folder.NumFiles(), 1);
  // The same PDFDraw has to work again after its failures. "II" is how a TIFF file in
  // little-endian order begins.
  EXPECT_TRUE(draw.Export(doc.GetPage(1), path, "TIFF", nullptr));
  EXPECT_EQ(folder.Contents("page").substr(0, 2), "II");
}

// Slanted edges leave partly covered pixels, where gamma shows. The second document has the same
// content but is a new one, so a gamma lost with the first would make the pictures differ.
TEST(PDFDraw, GammaHoldsForAllDocuments) {
  const char* const kTriangle = "3 3 m 37 5 l 9 37 l f";
  PDFDraw draw(72);
  draw.GetRasterizer().GetOptions().gamma = 3;
  const std::string first = Look(draw, MakePage(kTriangle, nullptr, nullptr, nullptr));
  EXPECT_TRUE(Look(draw, MakePage(kTriangle, nullptr, nullptr, nullptr)) == first);
}

TEST(PDFDraw, AnnotationsEndWithTheClip) {
  const PDFDoc doc = MakePage("0 0 40 40 re f", nullptr, nullptr, nullptr);
  TextObjects objects;
  objects.doc = doc.GetHandle();
  // The annotation covers the page in black just as the content does, so drawing either of them
  // beyond the clip would add zeros to the count.
  SDF::Obj* const annot = objects.Make("<</Subtype/Square/Rect[0 0 40 40]>>");
  annot->PutDict("AP")->Put("N", objects.MakeStream("/Subtype/Form/BBox[0 0 40 40]", "0 0 40 40 re f"));
  doc.GetPage(1).GetSDFObj()->PutArray("Annots")->PushBack(annot);

  std::vector<uint8_t> pixels(size_t{40} * 40 * 4, 255);
  const Rect clip(10, 20, 30, 25);
  PDFRasterizer rasterizer;
  rasterizer.Rasterize(doc.GetPage(1), {pixels.data(), 40, 40, 0, 4}, Matrix2D(), &clip);
  // The clip holds 20 x 5 pixels, each with three colour bytes at 0. Alpha stays at 255, so 300
  // zeros are expected.
  EXPECT_EQ(std::count(pixels.begin(), pixels.end(), 0), 20 * 5 * 3);
}

// Also when they are undone, and after a save.
TEST(PDFDraw, ChangesOfResourcesShow) {
  const char* const kImage = "/Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceRGB";
  // The sample "\1" picks the second colour, 20F020. The case that replaces element 3 of the
  // colour space turns it into F02020 and leaves the image data alone.
  const char* const kPalette =
      "/Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace[/Indexed/DeviceRGB 1<10101020F020>]";
  const char* const kPattern = "/PatternType 1/PaintType 1/TilingType 1/BBox[0 0 8 8]/XStep 8/YStep 8/Resources<<>>";
  // Element 3 is the function. At full tint C1 decides the gray, so a change from 0 to 0.5 turns
  // black into a middle gray.
  const char* const kInk = "[/Separation/Ink/DeviceGray<</FunctionType 2/Domain[0 1]/N 1/C0[1]/C1[0]>>]";
  const char* const kShading =
      "<</ShadingType 2/ColorSpace/DeviceGray/Coords[0 0 40 0]/Function<</FunctionType 2/Domain[0 1]/N 1>>>>";
  // At 15 points a width of 500 moves the second letter by 7.5 units; with 1000 it moves by 15,
  // while the shapes stay the same.
  const char* const kFont = "<</Type/Font/Subtype/Type1/BaseFont/Helvetica/FirstChar 97/LastChar 97/Widths[500]>>";
  const char* const kEncoded = "<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding<</Differences[97/b]>>>>";
  const struct {
    const char *content, *category, *entries, *data;
    const char *path, *key, *value;  // what changes in the resource; without a key it is the data of the stream
  } kCases[] = {
      {"40 0 0 40 0 0 cm /R Do", "XObject", kImage, "123", "", "", "321"},
      {"40 0 0 40 0 0 cm /R Do", "XObject", kImage, "123", "", "Decode", "[1 0 1 0 1 0]"},
      {"40 0 0 40 0 0 cm /R Do", "XObject", kPalette, "\1", "ColorSpace", "3", "<101010F02020>"},
      {"/R Do", "XObject", "/Subtype/Form/BBox[0 0 40 40]", "0 0 40 40 re f", "", "", "0 0 20 40 re f"},
      {"/Pattern cs /R scn 0 0 40 40 re f", "Pattern", kPattern, "0 0 4 4 re f", "", "", "0 0 2 4 re f"},
      {"/R cs 1 scn 0 0 40 40 re f", "ColorSpace", kInk, nullptr, "3", "C1", "[0.5]"},
      {"/R sh", "Shading", kShading, nullptr, "Function", "N", "3"},
      {"BT /R 15 Tf 5 5 Td (aa) Tj ET", "Font", kFont, nullptr, "", "BaseFont", "/Times-Bold"},
      {"BT /R 15 Tf 5 5 Td (aa) Tj ET", "Font", kFont, nullptr, "Widths", "0", "1000"},
      {"BT /R 15 Tf 5 5 Td (aa) Tj ET", "Font", kEncoded, nullptr, "Encoding/Differences", "1", "/c"},
  };
  // One for all cases, so that what it keeps from one document also meets the next ones.
  PDFDraw draw(72);
  for (const auto& c : kCases) {
    SCOPED_TRACE(std::string(c.content) + " " + c.key + " " + c.value);
    const PDFDoc doc = MakePage(c.content, c.category, c.entries, c.data);
    SDF::UndoHistory& history = doc.GetDocument().Part<SDF::UndoHistory>();
    const std::string before = Look(draw, doc);

    TextObjects objects;
    objects.doc = doc.GetHandle();
    // Looked up in the reopened document, since the objects that MakePage() built belong to
    // another.
    SDF::Obj* const resource =
        doc.GetPage(1).GetSDFObj()->FindObjWithPath(std::string("Resources/") + c.category + "/R");
    SDF::Obj* const place = *c.path ? resource->FindObjWithPath(c.path) : resource;
    // Without a key the stream gets new data; in an array the key is an index, in a dictionary a
    // name.
    if (!*c.key)
      place->SetStreamData(reinterpret_cast<const unsigned char*>(c.value), std::strlen(c.value), nullptr);
    else if (place->IsArray())
      place->Replace(static_cast<size_t>(std::atoi(c.key)), objects.Make(c.value));
    else
      place->Put(c.key, objects.Make(c.value));
    // Closes the change into a step that Undo() can take back.
    history.TakeSnapshot();

    const std::string after = Look(draw, doc);
    // Without a visible difference the comparisons below would prove nothing.
    EXPECT_TRUE(after != before);
    history.Undo();
    EXPECT_TRUE(Look(draw, doc) == before);
    history.Redo();
    EXPECT_TRUE(Look(draw, doc) == after);
    // The copy shows that the change was saved. The first document is then drawn once more, as
    // neither the save nor the drawing of the copy may alter its look.
    EXPECT_TRUE(Look(draw, Reopen(doc)) == after);
    EXPECT_TRUE(Look(draw, doc) == after);
  }
}

}  // namespace
}  // namespace qox::PDF
