// Marks over text, links and drawings by hand.
#include <gtest/gtest.h>

#include "annots/marks/Ink.h"
#include "annots/marks/Link.h"
#include "annots/marks/TextMarkup.h"
#include "base/core/Exception.h"
#include "io/streams/FilterRW.h"
#include "io/streams/MemoryFilter.h"
#include "pdf/annot/AnnotKinds.h"
#include "pdf/content/ElementReader.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF {
namespace {

// The entry has to exist. The bytes are taken with their count, after the flush has brought all of
// them into the memory.
std::string Text(const Annot& annot, const char* key) {
  Filters::MemoryFilter memory(64, false);
  Filters::FilterWriter writer(memory);
  annot.GetSDFObj()->FindObj(key)->Write(writer);
  writer.Flush();
  return {reinterpret_cast<char*>(memory.GetBuffer()), memory.Count()};
}

TEST(Marks, CornersComeInTurnAndAreStoredAsTheFirstOnes) {
  TextObjects objects;
  TextMarkup mark(objects.Make("<</Subtype /Highlight /Rect [10 20 50 30]>>"));
  const Quad in_turn{{{10, 20}, {50, 20}, {50, 30}, {10, 30}}};
  // Without /QuadPoints any index gives the rectangle; once there is a list, an index past its end
  // throws, as below.
  EXPECT_EQ(mark.GetQuadPoint(7), in_turn);  // the rectangle
  mark.SetQuadPoint(0, in_turn);
  // A new list holds the upper two corners first and then the lower two, each from left to right.
  // GetQuadPoint() turns them back into a walk around the area.
  EXPECT_EQ(Text(mark, "QuadPoints"), "[10 30 50 30 10 20 50 20]");
  EXPECT_EQ(mark.GetQuadPoint(0), in_turn);
  EXPECT_THROW(mark.GetQuadPoint(1), Common::Exception);
  EXPECT_NEAR(mark.GetRect().x2, 50.3, 1e-9);

  TextMarkup other(objects.Make("<</Subtype /Highlight /Rect [0 0 9 9] /QuadPoints [0 0 9 0 9 9 0 9]>>"));
  other.SetQuadPoint(0, in_turn);
  // Here the list already went around its area, and the new corners keep to that order.
  EXPECT_EQ(Text(other, "QuadPoints"), "[10 20 50 20 50 30 10 30]");
}

TEST(Marks, HighlightsWithThreeCornersAreDrawn) {
  TextObjects objects;
  // The second and third corners are the same, which leaves a triangle.
  const Annot mark(objects.Make("<</Subtype /Highlight /Rect [50 50 59 59] /QuadPoints [50 50 59 50 59 50 50 59]>>"));
  RefreshAppearance(mark);
  ElementReader reader;
  reader.Begin(*mark.GetAppearance(), nullptr);
  const Element* const area = reader.Next();
  ASSERT_TRUE(area && !area->GetPathPoints().empty());
  // All coordinates lie between 49.5 and 59.5, so no curve at the doubled corner shoots out of the
  // area.
  for (const double place : area->GetPathPoints()) EXPECT_NEAR(place, 54.5, 5);
}

TEST(Marks, HighlightsAreShownWhole) {
  TextObjects objects;
  // One rectangle is too small and the other lies elsewhere. The second must be replaced and not
  // just grown, or its right side would stay at 300.
  for (const char* const rect : {"0 0 20 10", "200 200 300 300"}) {
    const Annot mark(objects.Make(std::string("<</Subtype /Highlight /Rect [") + rect +
                                  "] /QuadPoints [0 0 50 0 50 10 0 10 0 20 90 20 90 30 0 30]>>"));
    RefreshAppearance(mark);
    EXPECT_NEAR(mark.GetRect().x2, 90, 1) << rect;
    EXPECT_NEAR(mark.GetRect().y2, 30, 1) << rect;
  }
}

TEST(Marks, AreasMoveWithTheRectangle) {
  TextObjects objects;
  for (const std::string kind : {"StrikeOut", "Link", "Redact"}) {
    const Annot mark(objects.Make("<</Subtype /" + kind + " /Rect [0 0 10 10] /QuadPoints [0 0 10 0 10 10 0 10]>>"));
    // The new rectangle has no height: x doubles and moves by 20, while every y becomes 20, so 10
    // 10 ends at 40 20.
    Resize(mark, {20, 20, 40, 20});
    EXPECT_EQ(ReadQuad(mark, 0, {}), (Quad{{{20, 20}, {40, 20}, {40, 20}, {20, 20}}})) << kind;
  }
}

TEST(Marks, ARubberCutsStrokes) {
  struct Case {
    const char *strokes, *left, *thickness;
    Point from, to;
  };
  // The rubber reaches 1 to each side, so a cut at 50 leaves ends at 49 and 51. Such an end takes
  // the thickness of the point that its piece keeps, 1 or 2, and nothing in between. A stroke that
  // vanishes takes its thicknesses along, and one that the rubber only touches with its edge stays
  // whole.
  const Case kCases[] = {
      {"[[0 0 100 0]]", "[[0 0 49 0] [51 0 100 0]]", "[[1 1] [2 2]]", {50, -10}, {50, 10}},
      {"[[0 0 50 0]]", "[[0 0 49 0]]", "[[1 1]]", {50, -10}, {50, 10}},
      {"[[50 0 100 0]]", "[[51 0 100 0]]", "[[2 2]]", {50, -10}, {50, 10}},
      {"[[50 0 50 5]]", "[]", "[]", {50, -10}, {50, 10}},
      {"[[0 1 100 1]]", "[[0 1 100 1]]", "[[1 2]]", {20, 0}, {60, 0}},  // along its edge
  };
  for (const Case& c : kCases) {
    TextObjects objects;
    Ink ink(
        objects.Make(std::string("<</Subtype /Ink /Kavello_Pressure_Thickness [[1 2]] /InkList ") + c.strokes + ">>"));
    // The result tells whether anything was cut.
    EXPECT_EQ(ink.Erase(c.from, c.to, 1), StringRef(c.strokes) != c.left) << c.strokes;
    EXPECT_EQ(Text(ink, "InkList"), c.left);
    EXPECT_EQ(Text(ink, "Kavello_Pressure_Thickness"), c.thickness) << c.strokes;
  }
  TextObjects objects;
  Ink dots(objects.Make("<</Subtype /Ink /InkList [[9 9] [] [50 0]]>>"));
  // A rubber that doesn't move still removes the dot beneath it; the empty stroke stays in the
  // list.
  EXPECT_TRUE(dots.Erase({50, 0}, {50, 0}, 1));
  EXPECT_EQ(Text(dots, "InkList"), "[[9 9] []]");
}

TEST(Marks, ALinkLeadsToAnActionOrAPlace) {
  TextObjects objects;
  Link link(objects.Make("<</Subtype /Link /Rect [0 0 9 9] /A <</S /URI>>>>"));
  // An array is a place and not an action. It is kept apart from /A, and setting one of the two
  // removes the other, so that a link never has both.
  link.SetAction(Action(objects.Make("[0 /Fit]")));
  EXPECT_TRUE(link.GetAction().GetSDFObj()->IsArray());
  EXPECT_FALSE(link.GetSDFObj()->FindObj("A"));
  link.SetAction(Action(objects.Make("<</S /GoTo>>")));
  EXPECT_FALSE(link.GetSDFObj()->FindObj("Dest"));
  EXPECT_TRUE(link.GetAction().GetSDFObj()->IsDict());
}

}  // namespace
}  // namespace qox::PDF
