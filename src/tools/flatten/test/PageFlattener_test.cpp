/*
 * The tests put a content string on a one-page document and check what PageFlattener makes of it.
 * Source builds the page, and Describe walks its elements, forms included, and turns them into a
 * short string. One comparison then shows what became a picture, what stayed text, and in which
 * order they are drawn.
 */
#include "tools/flatten/PageFlattener.h"

#include <gtest/gtest.h>

#include "pdf/content/ElementReaderImpl.h"
#include "pdf/doc/PDFDoc.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF {
namespace {

// A page of 300 x 300 points. /T is half transparent, and /G a group with the text "G".
struct Source : TextObjects {
  explicit Source(const std::string& content) {
    doc = pdf.GetHandle();
    const std::string font = "/Font <</F <</Type /Font /Subtype /Type1 /BaseFont /Helvetica>> >>";
    SDF::Obj* const group =
        MakeStream("/Subtype /Form /BBox [0 0 300 300] /Group <</S /Transparency>> /Resources <<" + font + ">>",
                   "BT /F 20 Tf 9 250 Td (G) Tj ET");
    SDF::Obj* const resources = Make("<</ExtGState <</T <</ca .5>> >> /XObject <<>> " + font + ">>");
    resources->FindObj("XObject")->Put("G", group);
    resources->FindObj("XObject")->Put("F", MakeStream("/Subtype /Form /BBox [0 0 300 300] /Resources <<" + font + ">>",
                                                       "BT /F 20 Tf 9 250 Td (F) Tj ET"));
    page = pdf.PageCreate(Rect(0, 0, 300, 300));
    page.GetSDFObj()->Put("Resources", resources);
    // A unit other than the default of 1 shows whether flattening leaves it alone.
    page.GetSDFObj()->PutNumber("UserUnit", 2);
    page.GetSDFObj()->Put("Contents", doc->CreateIndirectStream(content.data(), content.size(), nullptr));
    pdf.PagePushBack(page);
  }

  // "i" for a picture, "p" for a path that paints, "g" for a group, texts in brackets when they are invisible
  std::string Describe() const {
    std::string text;
    ElementReaderImpl reader;
    const IPDFElementReader::Scope content = reader.ScopedBegin(page);
    Describe(reader, text);
    return text;
  }

  PDFDoc pdf;
  Page page;

private:
  static void Describe(ElementReaderImpl& reader, std::string& text) {
    while (const Element* const element = reader.Next()) {
      const Element::Type type = element->GetType();
      if (type == Element::e_image) text += 'i';
      if (type == Element::e_path && (element->IsFilled() || element->IsStroked())) text += 'p';
      if (type == Element::e_text) {
        const std::string shown = element->GetTextData().ToStdString();
        text += element->GetGState().GetTextRenderMode() == 3 ? '(' + shown + ')' : shown;
      }
      if (type != Element::e_form) continue;
      bool is_isolated, is_knockout;
      if (element->GetFormXObj().GetTransparencyGroup(is_isolated, is_knockout)) text += 'g';
      // The scope opens the form that the reader has just met and closes it at the end of this
      // turn, so the loop goes on behind the form.
      const IPDFElementReader::Scope content = reader.ScopedFormBegin();
      Describe(reader, text);
    }
  }
};

TEST(PageFlattener, KeepsTextThatLooksTheSame) {
  // In the third case A stands at 9 9, under the later square of 50 x 50, while B is moved to 9
  // 108, beyond it: A turns invisible and B stays. In the fifth, no g is left of the group.
  const struct {
    const char *content, *result;
  } kCases[] = {
      {"BT /F 20 Tf 9 9 Td (A) Tj ET", "A"},
      {"0 1 0 rg 0 0 99 99 re f 0 g BT /F 20 Tf 9 9 Td (A) Tj ET", "iA"},
      {"BT /F 20 Tf 9 9 Td (A) Tj 0 99 Td (B) Tj ET 0 1 0 rg 0 0 50 50 re f", "i(A)B"},  // A is covered
      {"/T gs BT /F 20 Tf 9 9 Td (A) Tj ET", "i(A)"},
      {"0 0 9 9 re f /G Do", "iG"},
      {"/T gs /F Do", "i(F)"},
  };
  for (const auto& c : kCases) {
    const Source source(c.content);
    PageFlattener({}).Flatten(source.page);
    EXPECT_EQ(source.Describe(), c.result) << c.content;
    EXPECT_EQ(source.page.GetUserUnitSize(), 2);
  }
}

TEST(PageFlattener, TellsHardPages) {
  const FlattenSettings all{.has_hard_paths = true}, few{};
  EXPECT_TRUE(PageFlattener(all).IsSimple(Source("BT /F 20 Tf 9 9 Td (A) Tj ET").page));
  EXPECT_FALSE(PageFlattener(all).IsSimple(Source("0 0 9 9 re f").page));
  EXPECT_TRUE(PageFlattener(few).IsSimple(Source("0 0 9 9 re f").page));
  // A transparency group is hard even when paths aren't.
  EXPECT_FALSE(PageFlattener(few).IsSimple(Source("/G Do").page));
}

TEST(PageFlattener, CutsLargePictures) {
  const char* const kContent = "0 0 300 300 re f";
  const Source source(kContent), small(kContent);
  // The page is 300 pixels wide here, so 30000 pixels make 100 rows: 0 to 100, 97 to 197, 194 to
  // 294 and 291 to 300.
  PageFlattener({.resolution = 72, .most_pixels = 30'000}).Flatten(source.page);
  EXPECT_EQ(source.Describe(), "iiii");  // of 100 rows, which share 3 with the next
  // 900 pixels are 3 rows, no more than the overlap, so no band would get further than the last.
  // The page must come out of the failure unchanged.
  EXPECT_ANY_THROW(PageFlattener({.resolution = 72, .most_pixels = 900}).Flatten(small.page));
  EXPECT_EQ(small.Describe(), "p");
}

}  // namespace
}  // namespace qox::PDF
