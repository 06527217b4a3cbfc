/*
 * Checks where Place puts a picture of 20 by 10, for boxes and for a replaced picture that is
 * partly clipped. Each case builds a page of its own, places the same file on it and compares the
 * bounding box of the new item. The expected boxes follow from the two scale factors and the room
 * that is left.
 */
#include "editor/page/edit/Placement.h"

#include <gtest/gtest.h>

#include <fstream>

#include "pdf/doc/PDFDoc.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF::Editor {
namespace {

struct PlacementTest : testing::Test, TextObjects {
  // The base class is built before the document, so it gets its handle only here.
  PlacementTest() { doc = pdf.GetHandle(); }

  // A bitmap of 20 by 10 pixels
  static std::string WritePicture() {
    const std::string path = testing::TempDir() + "placement.bmp";
    // The length is given with the array below, because a string made from the pointer alone would
    // end at the first zero byte.
    constexpr char kHeader[] =
        "BM\x8E\2\0\0\0\0\0\0\x36\0\0\0\x28\0\0\0\x14\0\0\0\x0A\0\0\0\1\0\x18\0\0\0\0\0\x58\2\0\0\0\0\0\0\0\0\0\0\0\0\0"
        "\0\0\0\0\0";
    std::ofstream(path, std::ios::binary) << std::string(kHeader, 54) << std::string(600, 'x');
    return path;
  }

  PDFDoc pdf;
};

// Inside 100 by 100 the factor is 5, so the picture is 100 by 50 with 25 free below. On the turned
// page it counts as 10 by 20; in the visible 100 by 50 the factors are 10 and 2.5, which gives 25
// by 50. For crop the result is the box itself, not the larger picture behind it.
TEST_F(PlacementTest, FitsPicturesIntoBoxes) {
  const std::string path = WritePicture();
  const struct {
    const char* what;
    bool replaces;  // a picture of 100 by 100, of which a clip shows the lower half; else there is a box of this size
    Fit fit;
    char across, upright;
    int turns;
    Rect result;
  } kCases[] = {
      {"all is seen, in the middle", false, Fit::inside, 'C', 'M', 0, {0, 25, 100, 75}},
      {"all is seen, at the top", false, Fit::inside, 'C', 'T', 0, {0, 50, 100, 100}},
      {"covers the box, which cuts it off", false, Fit::crop, 'L', 'B', 0, {0, 0, 100, 100}},
      {"fills the box", false, Fit::stretch, 'C', 'M', 0, {0, 0, 100, 100}},
      {"has its own size", false, Fit::none, 'C', 'M', 0, {0, 0, 20, 10}},
      {"fits into what was seen", true, Fit::inside, 'C', 'M', 0, {0, 0, 100, 50}},
      {"is upright on a turned page", true, Fit::inside, 'L', 'M', 1, {0, 0, 25, 50}},
  };
  for (const auto& test : kCases) {
    SCOPED_TRACE(test.what);
    SDF::Obj* const dictionary = Make("<</Type /Page /MediaBox [0 0 900 900] /Resources <</XObject <<>> >> >>");
    dictionary->PutNumber("Rotate", 90 * test.turns);
    dictionary->FindObjWithPath("Resources/XObject")
        ->Put("A", MakeStream("/Subtype /Image /Width 1 /Height 1 /BitsPerComponent 8 /ColorSpace /DeviceGray", "x"));
    // The picture is drawn last, so it is the last item in the order, which the cases that replace
    // it rely on.
    dictionary->Put("Contents", MakeStream("", "0 0 100 50 re W n 100 0 0 100 0 0 cm /A Do"));
    uint32_t next_id = 1;
    PageItems page(Page(dictionary), nullptr, next_id);
    Placement placement{UString(path), nullptr, std::nullopt, test.fit, test.across, test.upright};
    if (test.replaces)
      placement.target = page.order.back();
    else
      placement.box = Rect(0, 0, 100, 100);
    const Rect box = BoxOf(Place(page, Page(dictionary), placement).quad);
    for (const auto side : {&Rect::x1, &Rect::y1, &Rect::x2, &Rect::y2})
      EXPECT_NEAR(box.*side, test.result.*side, 1e-6);
  }
  // Failed expectations don't end the test, so the file is removed after them, too.
  std::remove(path.c_str());
}

}  // namespace
}  // namespace qox::PDF::Editor
