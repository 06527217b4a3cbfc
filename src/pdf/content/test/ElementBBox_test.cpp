/*
 * Checks the box that an element reports for what it draws. Each case reads a piece of content
 * against shared resources, takes its first element and compares the box with a known one, for
 * paths, images, forms, shadings and Type 3 text.
 */
#include <gtest/gtest.h>

#include "ContentTrace.h"

namespace qox::PDF {
namespace {

TEST(ElementBBox, HoldsWhatIsDrawn) {
  ContentDoc doc;
  SDF::Obj* form = doc.Add("XObject", "Fm", doc.Form("f"));
  form->PutRect("BBox", 0, 0, 100, 50);
  // The corners of the 100 by 50 box land on 0 0, 60 80, -40 30 and 20 110, hence the expected -40
  // 0 60 110.
  form->PutMatrix("Matrix", {0.6, 0.8, -0.8, 0.6, 0, 0});  // all four corners count
  doc.Add("XObject", "NoBox", doc.Form("f"));
  SDF::Obj* shading = doc.Add("Shading", "Sh", doc.doc->CreateIndirectDict());
  shading->PutRect("BBox", 30, 40, 50, 60);
  shading->PutMatrix("Matrix", {170, 0, 0, 170, 30, 40});
  SDF::Obj* font = doc.AddFont("T3");
  font->PutName("Subtype", "Type3");
  // An empty FontBBox says nothing, so the box has to come from the glyph's own content.
  font->PutRect("FontBBox", 0, 0, 0, 0);
  // At size 10 the factor 0.1 cancels out, so the rectangle 1 2 5 6 gives the box 1 2 6 8.
  font->PutMatrix("FontMatrix", {0.1, 0, 0, 0.1, 0, 0});
  font->PutDict("CharProcs")->Put("a", doc.Stream("10 0 d0 1 2 5 6 re f"));
  SDF::Obj* differences = font->PutDict("Encoding")->PutArray("Differences");
  differences->PushBackNumber(97);
  differences->PushBackName("a");
  font->PutNumber("FirstChar", 97);
  font->PutNumber("LastChar", 97);
  font->PutArray("Widths")->PushBackNumber(10);
  // A mitred join may reach half the width times the miter limit, 1 * 10, on all sides; round
  // joins and a single line add just 1. A trailing move adds nothing.
  const struct {
    const char* content;
    Rect box;
  } kCases[] = {
      {"10 10 100 50 re f", {10, 10, 110, 60}},
      {"2 w 10 10 100 50 re S", {9, 9, 111, 61}},  // no corner of a rectangle sticks out
      {"2 w 0 0 m 10 10 l 20 0 l S", {-10, -10, 30, 20}},
      {"2 w 0 0 m 10 10 l S", {-1, -1, 11, 11}},
      {"2 w 1 j 0 0 m 10 10 l 20 0 l S", {-1, -1, 21, 11}},
      {"2 0 0 2 5 0 cm 0 w 0 0 m 10 10 l 99 99 m S", {4.999, -0.001, 25.001, 20.001}},
      {"3 3 m S", {}},
      {"7 0 0 8 1 2 cm BI /W 1 /H 1 /BPC 8 /CS /G ID x EI", {1, 2, 8, 10}},
      {"/Fm Do", {-40, 0, 60, 110}},
      {"/NoBox Do", {}},
      {"1 0 0 1 5 5 cm /Sh sh", {35, 45, 55, 65}},
      {"/T3 10 Tf (a) Tj", {1, 2, 6, 8}},
      {"q", {}},
  };
  for (const auto& c : kCases) {
    ElementReaderImpl reader;
    reader.Begin(*doc.Stream(c.content), doc.resources);
    // Starts with other numbers, so that a case without a box also shows that the rectangle is
    // emptied.
    Rect box(9, 9, 9, 9);
    // A box of no width in the table stands for an element that draws nothing, for which false is
    // expected.
    EXPECT_EQ(reader.Next()->GetBBox(box), c.box.x1 != c.box.x2) << c.content;
    EXPECT_NEAR(box.x1, c.box.x1, 1e-9) << c.content;
    EXPECT_NEAR(box.y1, c.box.y1, 1e-9) << c.content;
    EXPECT_NEAR(box.x2, c.box.x2, 1e-9) << c.content;
    EXPECT_NEAR(box.y2, c.box.y2, 1e-9) << c.content;
  }
}

}  // namespace
}  // namespace qox::PDF
