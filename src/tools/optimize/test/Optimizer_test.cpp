// Documents become smaller, and still say and show the same.
#include "tools/optimize/Optimizer.h"

#include <gtest/gtest.h>

#include "io/codecs/Codecs.h"
#include "io/streams/FilterRW.h"
#include "io/streams/MemoryFilter.h"
#include "io/streams/ReadAllBytes.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF {
namespace {

// Every test builds its pages in `pdf`, while the helpers of TextObjects go through `doc`, which
// therefore has to point to the same document before the first object is made.
struct Optimizing : testing::Test, TextObjects {
  Optimizing() { doc = pdf.GetHandle(); }

  // Answers the page as the document gives it back after it was appended, so that tests look at
  // the object in the page tree. Of its two extra entries, the optimizer is to drop /Mine and to
  // keep /DPart.
  SDF::Obj* AddPage(const std::string& content) {
    SDF::Obj* const page = Make("<</Type /Page /MediaBox [0 0 200 200] /Resources <<>> /Mine 1 /DPart 2>>");
    page->Put("Contents", MakeStream("", content));
    pdf.PagePushBack(Page(page));
    return pdf.GetPage(pdf.GetPageCount()).GetSDFObj();
  }
  // The category's dictionary is made on first use. The object comes back, so that a caller can go
  // on changing it, as the test of scaling does with "Odd".
  static SDF::Obj* AddTo(SDF::Obj* page, const char* category, const char* name, SDF::Obj* object) {
    SDF::GetOrCreateDict(*page->FindObj("Resources"), category).Put(name, object);
    return object;
  }
  static SDF::Obj* Find(const SDF::Obj* page, const char* path) {
    return page->FindObjWithPath(std::string("Resources/") + path);
  }
  SDF::Obj* MakeImage(int side, const std::string& entries = "") {
    std::string samples;
    // One byte for each sample, row by row, brighter to the right and downwards. Large sides wrap
    // around: at 300, the last sample is 299 + 299 = 598, which is stored as 86.
    for (int i = 0; i < side * side; ++i) samples += static_cast<char>(i / side + i % side);
    return MakeStream("/Subtype /Image /ColorSpace /DeviceGray /BitsPerComponent 8 /Width " + std::to_string(side) +
                          " /Height " + std::to_string(side) + " " + entries,
                      samples);
  }

  PDFDoc pdf;
};

// A and B are built from separate but equal parts, so they can only become one object when their
// fonts count as equal, too. C differs in nothing but the name deep within its font, and that must
// keep it apart.
TEST_F(Optimizing, MergesWhatIsEqualFromTheInnermostOutwards) {
  SDF::Obj* const page = AddPage("/A Do /B Do /C Do");
  const auto make_form = [&](const char* font) {
    SDF::Obj* const form =
        MakeStream("/Subtype /Form /BBox [0 0 9 9] /Resources <</Font <<>> >>", "BT /F 9 Tf (x) Tj ET");
    form->FindObjWithPath("Resources/Font")
        ->Put("F", Make(std::string("<</Type /Font /Subtype /Type1 /BaseFont /") + font + ">>"));
    return form;
  };
  AddTo(page, "XObject", "A", make_form("Helvetica"));
  AddTo(page, "XObject", "B", make_form("Helvetica"));
  AddTo(page, "XObject", "C", make_form("Courier"));
  RemoveDuplicateStreams(pdf);
  EXPECT_EQ(Find(page, "XObject/A"), Find(page, "XObject/B"));
  EXPECT_NE(Find(page, "XObject/A"), Find(page, "XObject/C"));
}

// A name can be in use in more ways than by the page that lists it: through another page with the
// same list, through a form without resources of its own, or through one whose own resources lack
// the name.
TEST_F(Optimizing, RemovesOnlyWhatNothingUses) {
  SDF::Obj* const page = AddPage("/Used Do /Fm#20x Do /Fm Do /Cs cs");
  SDF::Obj* const other = AddPage("/Inner Do");
  SDF::Obj* const shared = Make("<<>>");
  // Both pages get the very same dictionary, so what is added through `page` below is listed for
  // `other` as well.
  for (const SDF::Obj* const user : {page, other}) user->FindObj("Resources")->Put("XObject", shared);
  for (const char* const name : {"Used", "Unused", "Inner", "Deep", "Other"})
    AddTo(page, "XObject", name, MakeImage(2));
  AddTo(page, "XObject", "Fm x", MakeStream("/Subtype /Form /BBox [0 0 9 9]", "/Deep Do"));  // has none of its own
  AddTo(page, "XObject", "Fm", MakeStream("/Subtype /Form /BBox [0 0 9 9] /Resources <<>>", "/Other Do"));
  for (const char* const name : {"Cs", "DefaultRGB", "Cs2"}) AddTo(page, "ColorSpace", name, Make("[/Lab <<>>]"));
  Optimize(pdf);
  // Of seven names only Unused goes. Inner is called by the other page, Deep by "Fm x" (written
  // Fm#20x in the content) and Other by Fm, whose own list is empty.
  EXPECT_EQ(Find(page, "XObject")->Size(), 6);
  EXPECT_EQ(Find(page, "XObject/Unused"), nullptr);
  // Cs is called by its name. DefaultRGB stays without a call, since PDF puts it in the place of
  // DeviceRGB by itself, which leaves Cs2 to go.
  EXPECT_EQ(Find(page, "ColorSpace")->Size(), 2);
  EXPECT_EQ(page->FindObj("Mine"), nullptr);
  EXPECT_NE(page->FindObj("DPart"), nullptr);
}

// Both fonts must come through subsetting and embedding as they are: F has a program that can't be
// parsed, and G has none at all, so that its code 03AC is only a number in a font that isn't
// there.
TEST_F(Optimizing, LeavesFontsThatItCantRead) {
  SDF::Obj* const page = AddPage("BT /F 9 Tf (x) Tj /G 9 Tf <03AC> Tj ET");
  SDF::Obj* const font = AddTo(page, "Font", "F",
                               doc->AddObj(Make("<</Type /Font /Subtype /Type1 /BaseFont /Own /FontDescriptor "
                                                "<</Type /FontDescriptor /Flags 4>> >>")));
  font->FindObj("FontDescriptor")->Put("FontFile", MakeStream("", "no program"));
  // The glyphs of an installed font, by their numbers
  AddTo(page, "Font", "G",
        doc->AddObj(Make("<</Type /Font /Subtype /Type0 /BaseFont /Own /Encoding /Identity-H /DescendantFonts [<</Type "
                         "/Font /Subtype /CIDFontType2 /BaseFont /Own /CIDSystemInfo <</Registry (Adobe) /Ordering "
                         "(Identity) /Supplement 0>> /FontDescriptor <</Type /FontDescriptor /Flags 4>> >>]>>")));
  Optimize(pdf, {}, {.subset_fonts = true, .embed_fonts = true});
  EXPECT_TRUE(Find(page, "Font/F/FontDescriptor/FontFile"));
  EXPECT_TRUE(SDF::HasName(Find(page, "Font/G/DescendantFonts")->GetAt(0), "Subtype", "CIDFontType2"));
}

// At 72 points, which are one inch, Large has 300 pixels per inch and comes down to 150. Sharp has
// 200 there and stays, although its second place of 7 points would need far fewer: the largest
// place counts. Small has too few pixels to lose any.
TEST_F(Optimizing, ScalesImagesToTheirLargestPlace) {
  const std::string entries = "/OC <</Type /OCMD>> /Decode [1 0]";
  SDF::Obj* const page =
      AddPage("q 72 0 0 72 0 0 cm /Large Do /Sharp Do Q q 7 0 0 7 0 0 cm /Sharp Do /Small Do /Key Do /Odd Do Q /F Do");
  AddTo(page, "XObject", "Large", MakeImage(300, entries));
  AddTo(page, "XObject", "Sharp", MakeImage(200));
  AddTo(page, "XObject", "Small", MakeImage(4));
  // A colour key makes exact sample values transparent. Scaling would mix neighbours into other
  // values, so this image has to stay, as does the next one, whose bit depth is invalid.
  AddTo(page, "XObject", "Key", MakeImage(299, "/Mask [0 0]"));
  AddTo(page, "XObject", "Odd", MakeImage(298))->PutNumber("BitsPerComponent", 0);
  Optimize(pdf);
  const SDF::Obj* const scaled = Find(page, "XObject/Large");
  EXPECT_EQ(scaled->FindObj("Width")->GetNumber(), 150);
  EXPECT_NE(scaled->FindObj("OC"), nullptr);
  EXPECT_NE(scaled->FindObj("Decode"), nullptr);
  EXPECT_EQ(Find(page, "XObject/Sharp")->FindObj("Width")->GetNumber(), 200);
  EXPECT_EQ(Find(page, "XObject/Small")->FindObj("Width")->GetNumber(), 4);
  EXPECT_EQ(Find(page, "XObject/Key")->FindObj("Width")->GetNumber(), 299);
  EXPECT_EQ(Find(page, "XObject/Odd")->FindObj("Width")->GetNumber(), 298);
}

TEST_F(Optimizing, CutsLargeImagesIntoBands) {
  SDF::Obj* const page = AddPage("72 0 0 72 0 0 cm /I Do");
  AddTo(page, "XObject", "I", MakeImage(100));
  Optimize(pdf, {.gray = {.max_pixels = 4000}});
  const SDF::Obj* const form = Find(page, "XObject/I");
  EXPECT_TRUE(SDF::HasName(form, "Subtype", "Form"));
  EXPECT_EQ(Find(form, "XObject")->Size(), 3);  // of 40, 40 and 26 rows
}

TEST_F(Optimizing, PacksDataThatReadAsBefore) {
  Filters::FlateEncode encoder(std::make_unique<Filters::MemoryFilter>(4096, false), 0);
  Filters::FilterWriter out(encoder);
  // The 2 is PNG's "Up" filter and the 1 the difference, so the rows decode to 1, 2, 3 and so on,
  // wrapping after 255.
  for (int i = 0; i < 2000; ++i) out.WriteString("\2\1");  // rows of one byte, each one more than the row above
  // Without the flush, the end of the compressed data could still be in the encoder when the
  // buffer is read.
  out.FlushAll();
  auto& memory = static_cast<Filters::MemoryFilter&>(*encoder.GetAttachedFilter());
  const std::string rows(reinterpret_cast<const char*>(memory.GetBuffer()), memory.Count());
  const std::string predictor = "<</Predictor 12 /Columns 1>>";
  const struct {
    const char* about;
    std::string entries, data;
    bool gets_smaller;
  } kCases[] = {
      {"metadata, which others look for", "/Type /Metadata", std::string(4000, 'x'), false},
      {"digits", "/Filter /ASCIIHexDecode", std::string(4000, '7') + ">", true},
      {"rows that tell their differences", "/Filter /FlateDecode /DecodeParms " + predictor, rows, true},
      {"parameters that readers take for good or for none", "/Filter /FlateDecode /DecodeParms [" + predictor + "]",
       rows, false},
  };
  for (const auto& c : kCases) {
    SDF::Obj* const stream = MakeStream(c.entries, c.data);
    // Decoded before the optimizer runs, because the same stream object is compared with itself
    // afterwards.
    const std::vector<unsigned char> before = Filters::ReadAll(*stream->GetDecodedStream());
    Optimize(pdf);
    EXPECT_EQ(stream->GetRawStreamLength() < c.data.size(), c.gets_smaller) << c.about;
    EXPECT_EQ(Filters::ReadAll(*stream->GetDecodedStream()), before) << c.about;
  }
}

}  // namespace
}  // namespace qox::PDF
