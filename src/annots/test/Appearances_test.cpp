// The appearances that the library draws, for all kinds of annotations.
#include <gtest/gtest.h>

#include "annots/shapes/Line.h"
#include "base/core/Exception.h"
#include "base/core/StringConcat.h"
#include "io/streams/ReadAllBytes.h"
#include "pdf/annot/AnnotKinds.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF {
namespace {

// With all that its forms and their appearances depend on
const char* const kKinds[] = {
    "/Subtype /Line /L [90 80 10 20] /LE [/OpenArrow /Butt] /BS <</W 3>>",
    "/Subtype /Line /L [10 20 90 20] /Cap true /Contents (12 cm) /LL 9 /LLE 3",
    "/Subtype /Square /BS <</W 2>>",
    "/Subtype /Square /BE <</S /C /I 1>>",
    "/Subtype /Circle /RD [5 5 5 5]",
    "/Subtype /Polygon /Vertices [10 10 50 90 90 10] /IC [0 1 0] /BE <</S /C /I 2>>",
    "/Subtype /PolyLine /Vertices [10 10 50 90 90 10] /LE [/Circle /Slash]",
    "/Subtype /Caret /Sy /P",
    "/Subtype /Highlight /QuadPoints [20 40 80 40 20 30 80 30 20 20 60 20 60 10 20 10 5 5 5 5 5 5 5 5]",
    "/Subtype /Underline /QuadPoints [20 40 80 40 20 30 80 30]",
    "/Subtype /Squiggly /QuadPoints [20 40 80 40 20 30 80 30 0 0 1e9 0 1e9 1e-9 0 1e-9]",
    "/Subtype /StrikeOut",
    "/Subtype /Ink /InkList [[20 20 30 50 80 80] [] [50 50]]",
    "/Subtype /Link /BS <</W 2>>",
    "/Subtype /Redact /OverlayText (Gone) /Repeat true",
    "/Subtype /Redact /QuadPoints [5 95 95 95 5 5 95 5]",
    "/Subtype /Text /Name /Help /CA 0.5",
    "/Subtype /FileAttachment /Name (Paperclip)",
    "/Subtype /Sound /Name /Mic",
    "/Subtype /Stamp /Name /NotForPublicRelease",
    "/Subtype /FreeText /Contents (Text) /BE <</S /C /I 1>> /DA (0 0 /broken)",
    "/Subtype /FreeText /RC (<p>a <b>b</b></p>) /Q 1 /Rotate 90",
    "/Subtype /FreeText /IT /FreeTextCallout /Contents (Text) /LE /OpenArrow /CL [0 0 5 50 10 50] /RD [10 0 0 0]",
};

// With numbers of two digits
std::string Rounded(const std::string& content) {
  std::string rounded;
  for (const StringRef word : StringRef(content).Split(' ')) {
    double number;
    // The small addition keeps values beside a rounding edge together: 1.004999 and 1.005001 would
    // print as 1.00 and 1.01, but both become 1.01. It also keeps a tiny negative number from
    // printing as -0.00.
    rounded += word.ParseDouble(&number) ? StringPrintf("%.2f ", number + 1e-4) : word.ToStdString() + ' ';
  }
  return rounded;
}

// Refreshes the annotation itself, so a second call starts from what the first one left behind.
// The result is empty when there is no appearance.
std::string Draw(Annot annot) {
  RefreshAppearance(annot, {.any_angle = true});
  const SDF::Obj* const appearance = annot.GetAppearance();
  if (!appearance) return "";
  auto content = Filters::ReadAll(*appearance->GetDecodedStream());
  // Rounded() splits only at spaces, and the tests search for operators with spaces between them.
  std::ranges::replace(content, '\r', ' ');
  const Rect r = annot.GetRect();
  // The rectangle goes in front, so that a comparison also notices when only /Rect has moved.
  return StringPrintf("%.3f %.3f %.3f %.3f ", r.x1, r.y1, r.x2, r.y2) + std::string(content.begin(), content.end());
}

// Guards against drift: a refresh that took its own margins for a part of the shape would grow the
// annotation each time.
TEST(Appearances, DrawnTwiceTheyAreTheSame) {
  TextObjects objects;
  for (const char* const kind : kKinds) {
    for (const char* const rotation : {"", " /Rotate 30"}) {
      const Annot annot(objects.Make(std::string("<</Rect [10 10 90 90] /C [1 0 0]") + rotation + kind + ">>"));
      const std::string first = Draw(annot);
      // The four numbers of a rectangle such as 10 10 90 90 take 28 characters, so more than 60
      // means that there is real content after them.
      EXPECT_GT(first.size(), 60u) << kind;
      EXPECT_EQ(Rounded(first), Rounded(Draw(annot))) << kind << rotation;
    }
  }
}

// In a stream of another document, for who only wants to see it.
TEST(Appearances, DrawnElsewhereTheyChangeNothing) {
  TextObjects objects, others;
  for (const char* const kind : kKinds) {
    const Annot annot(objects.Make(std::string("<</Rect [10 10 90 90] /C [1 0 0]") + kind + ">>"));
    // A key that the refresh adds or removes, such as /AP or /RD, would change this count.
    const size_t entries = annot.GetSDFObj()->Size();
    SDF::Obj* const appearance = others.MakeStream("", " ");
    RefreshAppearance(annot, {.target = appearance});
    // The target has to carry its own box and that of the annotation, since the annotation doesn't
    // learn of either.
    EXPECT_TRUE(appearance->FindObj("AnnotBBox") && appearance->FindObj("BBox")) << kind;
    EXPECT_EQ(annot.GetSDFObj()->Size(), entries) << kind;
  }
}

TEST(Appearances, TheyTurnCounterClockwise) {
  TextObjects objects;
  Annot annot(objects.Make("<</Subtype /Square /Rect [0 0 100 50]>>"));
  annot.SetAppearance(*objects.MakeStream("/Subtype /Form /BBox [0 0 100 50]", " "));
  RotateAppearance(annot, 90);
  const SDF::Obj* const matrix = annot.GetAppearance()->FindObj("Matrix");
  // The matrix takes x y to 50 - y and x. The corner 100 50 lands on 0 100, and the shift by 50
  // brings the turned box back to the origin.
  const double kTurned[] = {0, 1, -1, 0, 50, 0};
  for (size_t i = 0; i < std::size(kTurned); ++i) EXPECT_NEAR(matrix->GetAt(i)->GetNumber(), kTurned[i], 1e-9) << i;
  // The middle, 50 25, stays where it was while width and height change places: 50 - 25 to 50 +
  // 25, and 25 - 50 to 25 + 50.
  EXPECT_TRUE(annot.GetRect().Equals({25, -25, 75, 75}));
}

TEST(Appearances, TurnedInTwoStepsTheyKeepTheirSize) {
  TextObjects objects;
  Annot annot(objects.Make("<</Subtype /Square /Rect [0 0 100 50] /C [1 0 0] /Rotate 60>>"));
  RotateAppearance(annot, 30);
  RotateAppearance(annot, 30);
  // Taken before the refresh, which may write another /Rect. Only width and height are compared
  // afterwards, not the place.
  const Rect turned = annot.GetRect();
  RefreshAppearance(annot, {.any_angle = true});
  const Rect drawn_anew = annot.GetRect();
  EXPECT_NEAR(drawn_anew.x2 - drawn_anew.x1, turned.x2 - turned.x1, 1e-3);
  EXPECT_NEAR(drawn_anew.y2 - drawn_anew.y1, turned.y2 - turned.y1, 1e-3);
}

TEST(Appearances, TurnedOnesKeepTheirSizeWhenTheyMove) {
  TextObjects objects;
  for (const char* const kind : {"/Stamp /Name /Draft /Rotate 90", "/Square /C [0] /Rotate 30"}) {
    Annot annot(objects.Make(std::string("<</Rect [0 0 200 50] /Subtype ") + kind + ">>"));
    // The first refresh gives /Rect the extent of the turned shape, and the move starts from that.
    RefreshAppearance(annot, {.any_angle = true});
    Rect moved = annot.GetRect();
    // Both corners shift by 10, so Resize() gets a pure move without a change of size.
    for (double* const side : {&moved.x1, &moved.y1, &moved.x2, &moved.y2}) *side += 10;
    Resize(annot, moved);
    RefreshAppearance(annot, {.any_angle = true});
    const Rect drawn_anew = annot.GetRect();
    // One side for each direction is enough: a rectangle that grew or shrank around its middle
    // would shift both.
    EXPECT_NEAR(drawn_anew.x1, moved.x1, 1e-3) << kind;
    EXPECT_NEAR(drawn_anew.y2, moved.y2, 1e-3) << kind;
  }
}

// A new appearance would show less than the old one.
TEST(Appearances, WhatStandsNowhereElseStays) {
  TextObjects objects;
  // The stamp has no /Name and the free text no /Contents, so only the old stream knows what they
  // show.
  for (const char* const kind : {"/Subtype /Stamp", "/Subtype /FreeText"}) {
    const Annot annot(objects.Make(std::string("<</Rect [0 0 100 50]") + kind + ">>"));
    SDF::Obj* const appearance = objects.MakeStream("/Subtype /Form /BBox [0 0 100 50]", "BT /F 12 Tf (Text) Tj ET");
    Annot(annot).SetAppearance(*appearance);
    RefreshAppearance(annot);
    // Compares the objects and not their content: the very same stream has to be there still.
    EXPECT_EQ(annot.GetAppearance(), appearance) << kind;
  }
}

// The private letter U+E123 is in no font but that of the old appearance.
TEST(Appearances, LettersThatNoFontHasStay) {
  const struct {
    const char* contents;
    bool stays;
  } kCases[] = {{"<FEFFE123>", true}, {"<FEFFE123000D0020>", true}, {"<FEFFE1230031>", false}, {"(A)", false}};
  // A letter without a font keeps the old appearance as long as only blanks stand beside it, here
  // a return and a space. With a "1" next to it there is something to draw, and the appearance is
  // replaced, as it is for plain text.
  for (const auto& c : kCases) {
    TextObjects objects;
    Annot annot(objects.Make("<</Subtype /FreeText /Rect [0 0 100 50] /Contents " + std::string(c.contents) + ">>"));
    // The font names the glyph of code 65 uniE123, so the "A" in this content shows the private
    // letter.
    SDF::Obj* const old = objects.MakeStream(
        "/Subtype /Form /BBox [0 0 100 50] /Resources <</Font <</F <</Subtype /Type3 /FontBBox [0 0 1 1] /FontMatrix "
        "[1 0 0 1 0 0] /CharProcs <<>> /FirstChar 65 /LastChar 65 /Widths [1] /Encoding <</Differences [65 "
        "/uniE123]>>>>>>>>",
        "BT /F 12 Tf (A) Tj ET");
    annot.SetAppearance(*old);
    RefreshAppearance(annot);
    EXPECT_EQ(annot.GetAppearance() == old, c.stays) << c.contents;
  }
}

TEST(Appearances, TypewritersHaveOnlyTheBorderThatTheyState) {
  // Both spellings of the intent count. Without /BS a typewriter gets no border, while other free
  // text gets one by default.
  const struct {
    const char* entries;
    bool has_border;
  } kCases[] = {{"/IT /FreeTextTypewriter", false},
                {"/IT /FreeTextTypeWriter", false},
                {"/IT /FreeTextTypewriter /BS <</W 2>>", true},
                {"/IT /FreeText", true}};
  TextObjects objects;
  for (const auto& c : kCases) {
    const std::string drawn = Draw(Annot(
        objects.Make("<</Subtype /FreeText /Rect [0 0 100 50] /Contents (Text) " + std::string(c.entries) + ">>")));
    // PDF's operator for a rectangle is "re". The text itself adds none, or the first two cases
    // would find one.
    EXPECT_EQ(drawn.find(" re") != std::string::npos, c.has_border) << drawn;
  }
}

// The annotation has no /L. Asking for its start gives -1, asking for its end throws, and a
// refresh makes no appearance.
TEST(Appearances, LinesNeedTheirPoints) {
  TextObjects objects;
  const Line line(objects.Make("<</Subtype /Line /Rect [0 0 100 50] /C [0]>>"));
  EXPECT_EQ(line.GetStartPoint().x, -1);
  EXPECT_THROW(line.GetEndPoint(), Common::Exception);
  EXPECT_EQ(Draw(line), "");
  // No colour has 99 components. The check has to come before anything is written, so that a
  // failed call leaves no /IC behind.
  EXPECT_THROW(Markup(line.GetSDFObj()).SetInteriorColor(ColorPt(), 99), Common::Exception);
  EXPECT_FALSE(line.GetSDFObj()->FindObj("IC"));
}

TEST(Appearances, EndingsShortenALineAlongIt) {
  TextObjects objects;
  const Annot line(objects.Make("<</Subtype /Line /L [100 0 0 0] /C [0] /BS <</W 2>> /LE [/OpenArrow /OpenArrow]>>"));
  // The line runs from right to left, so each point moves inwards by the width of 2: from 100 to
  // 98 and from 0 to 2. A shift that ignored the direction would lengthen it.
  EXPECT_NE(Draw(line).find("98 0 m 2 0 l"), std::string::npos) << Draw(line);
}

}  // namespace
}  // namespace qox::PDF
