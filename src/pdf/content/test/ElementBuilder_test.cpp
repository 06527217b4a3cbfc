// Elements that callers make, and elements of readers that they change.
#include <gtest/gtest.h>

#include "ContentTrace.h"
#include "pdf/content/ElementBuilder.h"
#include "pdf/content/ElementReader.h"

namespace qox::PDF {
namespace {

TEST(ElementBuilder, MakesElements) {
  ContentDoc doc;
  ElementBuilder builder;
  // No group is open yet, so there is nothing to end.
  EXPECT_EQ(Describe(builder.CreateGroupEnd()), "null");
  EXPECT_EQ(Describe(builder.CreateGroupBegin()), "q");
  // Set inside the group: the end of the group below has to bring back the width of 1.
  builder.Path().State().SetLineWidth(4);
  EXPECT_EQ(Describe(builder.CreateRect(1, 2, 3, 4)), "r:");
  EXPECT_EQ(Describe(builder.CreateEllipse(5, 5, 2, 1)), "mlcccch:");
  // In a path that has begun, the ellipse adds a move of its own after the caller's, while
  // CreateEllipse gave a move and a line before the four curves.
  builder.PathBegin();
  builder.Path().MoveTo(0, 0);
  builder.Path().Ellipse(5, 5, 2, 1);
  EXPECT_EQ(Describe(builder.PathEnd()), "mmcccch:");
  EXPECT_EQ(Describe(builder.CreateGroupEnd()), "Q");
  EXPECT_EQ(builder.Path().State().GetLineWidth(), 1);

  SDF::Obj* image = doc.Stream("x");
  image->PutNumber("BitsPerComponent", 8);
  // A width with a fraction is cut to 10, not rounded.
  image->PutNumber("Width", 10.9);
  const Element& shown = builder.CreateImage(*image, 10, 20, 3, 4);
  EXPECT_EQ(Describe(shown), "image");
  EXPECT_STREQ(image->FindObj("Subtype")->GetName(), "Image");
  EXPECT_EQ(shown.GetImageWidth(), 10);
  EXPECT_EQ(shown.GetGState().GetTransform(), Matrix2D(3, 0, 0, 4, 10, 20));
  // A new element starts without a transformation of its own, but the one of the image stays in
  // the CTM.
  EXPECT_EQ(builder.CreateTextNewLine(1, 2).GetGState().GetTransform(), Matrix2D());
  EXPECT_EQ(shown.GetCTM(), Matrix2D(3, 0, 0, 4, 10, 20));

  // The id is read from the properties when it is asked for, so an entry put in later still
  // counts. A mark without properties gives -1.
  builder.CreateMarkedContentPointInlineProperties("Mark").GetMCPropertyDict()->PutNumber("MCID", 7);
  EXPECT_EQ(builder.Path().GetStructMCID(), 7);
  EXPECT_EQ(Describe(builder.CreateMarkedContentBegin("Span")), "/Span");
  EXPECT_EQ(builder.Path().GetStructMCID(), -1);
}

// Arcs as SVG paths have them end where they should, even those that no ellipse reaches.
TEST(ElementBuilder, ArcsEndAtTheirPoint) {
  // The points are about 36 apart. Radii of 30 and 20 reach that far, 3 and 20 do not and have to
  // grow, and a radius of 0 makes a straight line in SVG.
  for (const double radius : {30.0, 3.0, 0.0}) {
    ElementBuilder builder;
    builder.PathBegin();
    builder.Path().MoveTo(10, 10);
    builder.Path().ArcTo(radius, 20, 0.5, true, false, 40, 30);
    const std::span<const double> points = builder.PathEnd().GetPathPoints();
    EXPECT_NEAR(points[points.size() - 2], 40, 1e-9);
    EXPECT_NEAR(points.back(), 30, 1e-9);
  }
}

TEST(ElementBuilder, MakesTextInTheCodesOfItsFont) {
  ContentDoc doc;
  const Font font = Font::Create(*doc.doc, Font::e_helvetica);
  ElementBuilder builder;
  // Without a font there is no text to make, which gives a null element; with a font but outside a
  // text object it is an error.
  EXPECT_EQ(Describe(builder.CreateTextRun("no font")), "null");
  EXPECT_THROW(builder.CreateTextRun("outside", font, 10), Common::Exception);
  builder.CreateTextBegin(font, 10);
  Element& text = builder.CreateTextRunFromUString(UString(u"Äb"), font);
  // The literal is split because b is a hex digit too and would otherwise become part of the
  // escape.
  EXPECT_EQ(Describe(text),
            "(\xC4"
            "b)");
  EXPECT_EQ(text.GetTextString(), UString(u"Äb"));
  // Helvetica's widths of 667 and 556 thousandths at size 10.
  EXPECT_NEAR(text.GetTextLength(), 6.67 + 5.56, 1e-9);
  text.SetTextData("x");  // shorter: the old characters are gone
  EXPECT_EQ(text.GetCharIterator(), text.GetCharIteratorEnd());
  // New text data leaves the length to be computed again; an x of 500 thousandths then gives 5.
  text.UpdateTextMetrics();
  EXPECT_NEAR(text.GetTextLength(), 5, 1e-9);

  // The matrix applies to the origin as well, so 100 50 lands at 200 100. The capital is about 7.2
  // high at size 10, doubled some 14, which puts the top near 114.
  const Element& glyph = builder.AppendGlyphPath('I', {100, 50}, {2, 0, 0, 2, 0, 0});
  Rect box;
  ASSERT_TRUE(glyph.GetBBox(box));
  EXPECT_NEAR(box.y1, 100, 1);
  EXPECT_NEAR(box.y2, 114, 1);
  EXPECT_GT(box.x1, 200);
  EXPECT_LT(box.x2, 206);
  // A space has no outline, but still gives a path with a single move.
  EXPECT_EQ(Describe(builder.AppendGlyphPath(' ', {0, 0}, {})), "m:");
}

// A change of an element that was read reaches neither the reader nor the next element.
TEST(ElementReader, ItsElementsMayBeChanged) {
  ContentDoc doc;
  ElementReader reader;
  reader.Begin(*doc.Stream("2 w 2 0 0 2 0 0 cm 0 0 m 9 9 l S 0 0 m 9 9 l S"), doc.resources);
  Element& element = *reader.Next();
  GState& state = element.GetGState();
  state.SetLineWidth(5);
  state.SetFillColorSpace(ColorSpace::CreateDeviceRGB());
  // The shift works inside the scale of 2, so 3 becomes 6 in the CTM.
  state.Concat({1, 0, 0, 1, 3, 0});
  element.SetPathFill(true);
  // Takes away the points alone; the types of the segments stay and still read as ml.
  element.SetPathPoints({});
  EXPECT_EQ(Describe(element), "ml:fS");
  EXPECT_EQ(element.GetPathPoints().size(), 0u);
  EXPECT_EQ(state.GetLineWidth(), 5);
  EXPECT_EQ(element.GetCTM(), Matrix2D(2, 0, 0, 2, 6, 0));
  // Goes back to the transformation that was read, not to the identity.
  state.ResetTransform();
  EXPECT_EQ(state.GetTransform(), Matrix2D(2, 0, 0, 2, 0, 0));

  // The reader hands out the same object again, so element and state above now show the second
  // path, with the width of 2 and the gray fill of the content.
  EXPECT_EQ(reader.Next(), &element);
  EXPECT_EQ(Describe(element), "ml:S");
  EXPECT_EQ(element.GetPathPoints().size(), 4u);
  EXPECT_EQ(state.GetLineWidth(), 2);
  EXPECT_EQ(state.GetFillColorSpace().GetType(), ColorSpace::e_device_gray);
  EXPECT_EQ(element.GetCTM(), Matrix2D(2, 0, 0, 2, 0, 0));

  EXPECT_FALSE(reader.FindResource(SDF::N::XObject, "None"));
  // A missing font still gives a usable Font, unlike other resources, which give null.
  EXPECT_TRUE(reader.FindFont("None"));
}

}  // namespace
}  // namespace qox::PDF
