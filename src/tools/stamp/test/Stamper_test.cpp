// Stamps have the same place on every page as it is displayed, and go without a trace.
#include "tools/stamp/Stamper.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "pdf/annot/Annot.h"
#include "pdf/content/ElementReaderImpl.h"
#include "render/draw/PDFDraw.h"
#include "sdf/doc/Document.h"
#include "sdf/test/TextObjects.h"
#include "tools/stamp/StampMarks.h"

namespace qox::PDF {
namespace {

// Gives each test an empty document of its own. Pages and pictures are made as SDF objects in it,
// and a stamp is found again by reading the page's content, so the tests depend on the place where
// it is displayed and not on how it was written.
struct Stamping : testing::Test, TextObjects {
  Stamping() {
    doc = pdf.GetHandle();
    resources = Make("<</XObject <<>> >>");
  }

  // All pages have the same resources.
  void AddPage(int rotation) {
    // The crop box is 612 by 792 and begins at (100, 50) inside a larger media box. A stamp that
    // is placed by the media box, or that forgets the crop box's origin, therefore misses the
    // expected numbers.
    SDF::Obj* const page = Make("<</Type /Page /MediaBox [0 0 800 900] /CropBox [100 50 712 842] /Rotate " +
                                std::to_string(rotation) + ">>");
    page->Put("Resources", resources);
    // This square from (0, 0) to (10, 10) lies outside the crop box, so the page has content but
    // shows none of it.
    page->Put("Contents", MakeStream("", "0 0 10 10 re f"));
    pdf.PagePushBack(Page(page));
  }
  Image MakeImage(int width, int height) {
    // One byte for each pixel of 8-bit gray: a picture of 100 by 50 needs 5000 of them.
    return Image(MakeStream("/Type /XObject /Subtype /Image /ColorSpace /DeviceGray /BitsPerComponent 8 /Width " +
                                std::to_string(width) + " /Height " + std::to_string(height),
                            std::string(static_cast<size_t>(width * height), 'x')));
  }
  static PageSet Pages(uint32_t first, uint32_t last) {
    PageSet set;
    set.AddRange(first, last);
    return set;
  }
  // The last form on the page, as it is displayed; without area when there is none
  Rect FindStamp(uint32_t number) const {
    const Page page = pdf.GetPage(number);
    ElementReaderImpl reader;
    reader.Begin(page);
    Rect found;
    // A later form replaces an earlier one in the result, so after several stampings the newest
    // one in the foreground is found. Stamps that are annotations are not in the content and don't
    // count here.
    while (const Element* const element = reader.Next()) {
      if (Rect box; element->GetType() == Element::e_form && element->GetBBox(box))
        found = box.Transform(page.GetDefaultMatrix());
    }
    return found;
  }

  PDFDoc pdf;
  SDF::Obj* resources;
};

void ExpectBox(const Rect& box, const Rect& expected) {
  EXPECT_NEAR(box.x1, expected.x1, 0.01);
  EXPECT_NEAR(box.y1, expected.y1, 0.01);
  EXPECT_NEAR(box.x2, expected.x2, 0.01);
  EXPECT_NEAR(box.y2, expected.y2, 0.01);
}

TEST_F(Stamping, PlacesPicturesAsPagesAreDisplayed) {
  for (const int rotation : {0, 90, 180, 270}) AddPage(rotation);
  const Image image = MakeImage(100, 50);
  Stamper stamper(Stamper::e_absolute_size, 200, 200);
  // There are four pages, so the numbers 5 to 9 are passed over. The picture of 100 by 50 grows by
  // min(200 / 100, 200 / 50) = 2 to 200 by 100. In the middle of 612 by 792 it begins at (306 -
  // 100, 396 - 50) = (206, 346).
  stamper.StampImage(pdf, image, Pages(1, 9));
  ExpectBox(FindStamp(1), {206, 346, 406, 446});
  // Turned by 90 degrees, the page is displayed as 792 by 612 with its middle at (396, 306), while
  // the picture stays upright.
  ExpectBox(FindStamp(2), {296, 256, 496, 356});
  stamper.SetAlignment(Stamper::e_horizontal_right, Stamper::e_vertical_top);
  stamper.SetPosition(36, 36);
  stamper.SetAsAnnotation(true);
  stamper.StampImage(pdf, image, Pages(1, 4));
  for (const uint32_t number : {1, 2, 3, 4}) {
    const Page page = pdf.GetPage(number);
    const Rect rect = Annot(page.GetAnnot(0)).GetRect();
    const double right = page.GetPageWidth() - 36, top = page.GetPageHeight() - 36;
    // The annotation's rectangle is in the page's own coordinates. Taken to the displayed page, it
    // has to end 36 points from the right and the top at every rotation.
    ExpectBox(rect.Transform(page.GetDefaultMatrix()), {right - 200, top - 100, right, top});
  }
  stamper.SetAsAnnotation(false);
  stamper.SetSize(Stamper::e_relative_scale, 0.5, 0);
  stamper.SetRotation(90);
  stamper.SetAlignment(Stamper::e_horizontal_left, Stamper::e_vertical_bottom);
  stamper.SetPosition(0.1, 0.1, true);
  stamper.StampImage(pdf, image, Pages(1, 1));
  // Turned, the picture is 50 wide and 100 high. Half the width of the page is 306, a scale of
  // 6.12, which makes it 612 high; the height of 0 sets no limit. The distances are 0.1 * 612 =
  // 61.2 and 0.1 * 792 = 79.2.
  ExpectBox(FindStamp(1), {61.2, 79.2, 61.2 + 306, 79.2 + 612});
}

TEST_F(Stamping, FitsTextWhateverItIs) {
  AddPage(0);
  Stamper stamper(Stamper::e_relative_scale, 0.5, 0);
  stamper.SetTextAlignment(Stamper::e_align_right);
  stamper.StampText(pdf, UString("A wide line\r\nDraft"), Pages(1, 1));
  const Rect box = FindStamp(1);
  EXPECT_NEAR(box.x2 - box.x1, 306, 0.1);
  // Texts without anything to see have no extent to fit into the page, and still must not raise an
  // error.
  for (const char* const text : {"", "\n", " "}) stamper.StampText(pdf, UString(text), Pages(1, 1));
  stamper.SetSize(Stamper::e_font_size, 12, 0);
  // A font size says nothing about a picture, and a font size of 0 is refused as soon as it is
  // set.
  EXPECT_THROW(stamper.StampImage(pdf, MakeImage(1, 1), Pages(1, 1)), Common::Exception);
  EXPECT_THROW(stamper.SetSize(Stamper::e_font_size, 0, 0), Common::Exception);
}

TEST_F(Stamping, GoesAloneFromPagesThatShareTheirResources) {
  for (int i = 0; i < 3; ++i) AddPage(0);
  const Image shown = MakeImage(2, 2);
  // The picture is a resource of the pages before it becomes a stamp, so deleting the stamps must
  // leave this entry alone.
  resources->FindObj("XObject")->Put("Shown", shown.GetSDFObj());
  EXPECT_FALSE(HasStamps(pdf, Pages(1, 3)));
  const Stamper stamper(Stamper::e_relative_scale, 0.5, 0.5);
  stamper.StampImage(pdf, shown, Pages(1, 2));
  stamper.StampPage(pdf, pdf.GetPage(3), Pages(2, 2));
  EXPECT_TRUE(HasStamps(pdf, Pages(2, 3)));
  // Page 3 shares the resources in which the stamps of the others are, but shows none itself.
  EXPECT_FALSE(HasStamps(pdf, Pages(3, 3)));

  DeleteStamps(pdf, Pages(1, 1));
  EXPECT_FALSE(HasStamps(pdf, Pages(1, 1)));
  ExpectBox(FindStamp(1), {});
  EXPECT_GT(FindStamp(2).x2, 0);  // its forms are still there
  // Page 2 still has both of its stamps, the picture and the page, so both of their groups have to
  // stay.
  EXPECT_EQ(pdf.GetOCGs()->Size(), 2);

  DeleteStamps(pdf, Pages(1, 3));
  EXPECT_FALSE(HasStamps(pdf, Pages(1, 3)));
  // Only "Shown" is left, and with the last stamp the optional content goes from the document
  // altogether.
  EXPECT_EQ(resources->FindObj("XObject")->Size(), 1);
  EXPECT_EQ(pdf.GetOCProperties(), nullptr);
}

TEST_F(Stamping, ShowsWhereItIsMeantTo) {
  AddPage(0);
  PDFDraw draw(9);
  const auto look = [&](bool print) {
    draw.GetRasterizer().GetOptions().print_mode = print;
    const PDFDraw::Bitmap bitmap = draw.GetBitmap(pdf.GetPage(1), PDFDraw::e_gray, false, true);
    return std::string(reinterpret_cast<const char*>(bitmap.data), size_t{bitmap.stride} * bitmap.height);
  };
  std::string screen = look(false), paper = look(true);
  for (const bool for_print : {true, false, true}) {  // also the later ones
    Stamper stamper(Stamper::e_relative_scale, 0.5, 0.5);
    stamper.ShowsOnScreen(!for_print);
    stamper.ShowsOnPrint(for_print);
    stamper.SetRotation(for_print ? 0 : 90);
    stamper.StampText(pdf, UString("Draft"), Pages(1, 1));
    // Both pictures are taken anew after each stamp, so these lines compare the effect of the
    // newest one alone.
    EXPECT_EQ(look(false) != screen, !for_print);
    EXPECT_EQ(look(true) != paper, for_print);
    screen = look(false);
    paper = look(true);
  }
}

}  // namespace
}  // namespace qox::PDF
