// Glyphs that are content tell their outlines exactly.
#include "pdf/glyphs/GlyphBoxes.h"

#include <gtest/gtest.h>

#include "pdf/content/ElementReaderImpl.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF {
namespace {

// The font's units are thousandths of the size. Each letter from "a" on has the procedure at its place.
struct GlyphBoxes : testing::Test, TextObjects {
  // Takes at most six procedures, as the widths and the encoding end at "f".
  SDF::Obj* MakeFont(const std::vector<const char*>& procedures) {
    SDF::Obj* font = Make(
        "<</Type /Font /Subtype /Type3 /FontMatrix [0.001 0 0 0.001 0 0] /FontBBox [0 -200 900 800] /FirstChar 97 "
        "/Widths [600 600 600 600 600 600] /Encoding <</Differences [97 /a /b /c /d /e /f]>> /CharProcs <<>> "
        "/Resources <</Shading <</S <</ShadingType 2 /ColorSpace /DeviceGray /Coords [0 0 1 0] /Extend [true true] "
        "/Function <</FunctionType 2 /Domain [0 1] /N 1>> >> >> >> >>");
    // The name is changed in place from "a" to "b" and so on, in step with the codes from 97 in
    // the encoding.
    char name[] = "a";
    for (const char* procedure : procedures) {
      font->Get(SDF::N::CharProcs).Value()->Put(name, MakeStream("", procedure));
      ++name[0];
    }
    // The font is among its own resources, so that a procedure can show text in the very font it
    // belongs to.
    font->Get(SDF::N::Resources).Value()->PutDict("Font")->Put("F", font);
    return font;
  }

  // Stops at the first text element, so the content must have one. The result refers to the
  // reader's current element: the reader has to stay there while it is used, and a test that reads
  // twice calls End() in between.
  const Element& Read(SDF::Obj* font, const std::string& content) {
    SDF::Obj* resources = Make("<</Font <<>> >>");
    resources->Get("Font").Value()->Put("F", font);
    reader.Begin(*MakeStream("", content), resources);
    while (reader.Next()->GetType() != Element::e_text) {
    }
    return *reader.Current();
  }

  ElementReaderImpl reader;
};

void ExpectBox(const Rect& box, const Rect& expected, const char* what) {
  EXPECT_NEAR(box.x1, expected.x1, 1e-6) << what;
  EXPECT_NEAR(box.y1, expected.y1, 1e-6) << what;
  EXPECT_NEAR(box.x2, expected.x2, 1e-6) << what;
  EXPECT_NEAR(box.y2, expected.y2, 1e-6) << what;
}

TEST_F(GlyphBoxes, FollowWhatGlyphsPaint) {
  SDF::Obj* font = MakeFont({
      "600 0 d0 100 0 300 400 re f",                             // a
      "600 0 d0",                                                // b
      "600 0 d0 0 0 100 100 re W n /S sh",                       // c
      "600 0 d0 /S sh",                                          // d
      "600 0 d0 0 0 50 50 re f BT /F 1000 Tf (e) Tj ET",         // e, within itself
      "600 0 d0 q 0 0 100 100 re W n 0 0 500 500 re f Q /X Do",  // f, damaged at its end
  });
  std::vector<PlacedGlyph> glyphs;
  PlaceGlyphs(Read(font, "BT /F 10 Tf 20 30 Td (abcdef) Tj ET"), glyphs);
  ASSERT_EQ(glyphs.size(), 6u);
  // At size 10 a hundred units are 1, so "100 0 300 400 re" spans 1 to 4 across and 0 to 4 up. A
  // blank gets its cell, 6 wide and from -2 to 8 high. The shading without a clip fills the font's
  // box, and the glyph within itself takes that box too. In the last one the clip cuts the square
  // of 500 to 100, and the failing end takes nothing away.
  const struct {
    const char* what;
    Rect box;  // from the glyph's origin
  } kExpected[] = {
      {"an outline", {1, 0, 4, 4}}, {"a blank", {0, -2, 6, 8}}, {"a clip", {0, 0, 1, 1}},
      {"a shading", {0, -2, 9, 8}}, {"itself", {0, -2, 9, 8}},  {"a damaged end", {0, 0, 1, 1}},
  };
  for (size_t i = 0; i < 6; ++i) {
    // Each advance is 600 units, which is 6 at size 10, so the second letter begins at 26.
    const double x = 20 + 6 * static_cast<double>(i);
    const Rect& box = kExpected[i].box;
    EXPECT_EQ(glyphs[i].offset, i);
    ExpectBox(BoxOf(glyphs[i].quad), {x + box.x1, 30 + box.y1, x + box.x2, 30 + box.y2}, kExpected[i].what);
  }
}

TEST_F(GlyphBoxes, UniteToTheInkOfText) {
  SDF::Obj* font = MakeFont({"600 0 d0 100 0 300 400 re f", "600 0 d0"});
  const std::optional<Rect> ink = GetInkBox(Read(font, "2 0 0 2 0 0 cm BT /F 10 Tf 20 30 Td (baab) Tj ET"));
  ASSERT_TRUE(ink);
  // The letters with ink begin at 26 and 32. Their ink runs from 27 to 36 and from 30 to 34, and
  // the CTM doubles that.
  ExpectBox(*ink, {54, 60, 72, 68}, "two letters between blanks");
  reader.End();
  // Blanks have cells but no ink, so there is no box at all.
  EXPECT_FALSE(GetInkBox(Read(font, "BT /F 10 Tf (bb) Tj ET")));
}

TEST_F(GlyphBoxes, OfOutlinesAreTight) {
  SDF::Obj* font = Make("<</Type /Font /Subtype /Type1 /BaseFont /Helvetica>>");
  std::vector<PlacedGlyph> glyphs;
  // This text matrix takes (x, y) to (-y, x): heights show up as negative x, and advances as y.
  PlaceGlyphs(Read(font, "BT /F 1000 Tf 0 1 -1 0 0 0 Tm (. ) Tj ET"), glyphs);
  const Rect dot = BoxOf(glyphs[0].quad), blank = BoxOf(glyphs[1].quad);  // both run upwards
  EXPECT_NEAR(dot.x2, 0, 5);
  EXPECT_NEAR(dot.x1, -106, 20);
  EXPECT_GT(dot.y1, 50);
  // Both characters are 278 wide, so the blank's cell begins where the dot's advance ends and is
  // as long again.
  EXPECT_NEAR(blank.y1, 278, 1);
  EXPECT_NEAR(blank.y2, 556, 1);
  EXPECT_LT(blank.x1, -600);
}

TEST_F(GlyphBoxes, HaveTheHeightOfLettersInAnyUnits) {
  SDF::Obj* font = MakeFont({"600 0 d0 100 0 300 400 re f"});
  const auto get_height = [&](const char* matrix, const char* box) {
    font->Put(SDF::N::FontMatrix, Make(matrix));
    font->Put(SDF::N::FontBBox, Make(box));
    const FontHeight height = GetFontHeight(Font(font));
    return height.ascent - height.descent;
  };
  // The box is 1000 units high, which the matrix makes 1. The widest advance is 0.6, so the em
  // stays 1.
  EXPECT_NEAR(get_height("[0.001 0 0 0.001 0 0]", "[0 -200 900 800]"), 1, 1e-6);
  // Advances of 600 make the em 600. The height of 1000 is about 1.7 em, within the limits, and
  // stands.
  EXPECT_NEAR(get_height("[1 0 0 1 0 0]", "[0 -200 900 800]"), 1000, 1e-6);
  // A height of 1 is far too little for an em of 600, so 0.95 and 0.35 em take its place.
  EXPECT_NEAR(get_height("[1 0 0 -1 0 0]", "[0 0 1 -1]"), 600 * 1.3, 1e-6);  // that isn't their box
}

}  // namespace
}  // namespace qox::PDF
