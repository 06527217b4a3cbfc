// Forms, patterns and soft masks: where they are drawn, with which state, and that the page goes on behind them.
#include <gtest/gtest.h>

#include "ContentTrace.h"

namespace qox::PDF {
namespace {

// Puts the form into the page's XObject resources, so that content can show it with "/name Do".
// The object is handed back because tests go on to change it.
SDF::Obj* AddForm(ContentDoc& doc, const char* name, StringRef content, const Matrix2D& matrix = {}) {
  SDF::Obj* form = doc.Add("XObject", name, doc.Form(content));
  form->PutMatrix("Matrix", matrix);
  return form;
}

// The content is longer than any buffer: what the lexer has read ahead must not get lost.
TEST(NestedContent, ThePageGoesOnBehindAForm) {
  ContentDoc doc;
  AddForm(doc, "Fm", "0 0 1 1 re f q 0 0 m 9 9 l S");
  std::string content;
  // Each hundredth of the 20000 operators shows the form. That makes 200 forms and 19800 moves up
  // by 1, which is the m_v expected at the end.
  for (int i = 0; i < 20000; ++i) content += i % 100 == 99 ? "/Fm Do\n" : "1 0 0 1 0 1 cm\n";
  ElementReaderImpl reader;
  reader.Begin(*doc.Stream(content + "0 0 1 1 re S"), doc.resources);
  int forms = 0;
  // The stroked path behind the last form isn't an e_form, so it ends the loop and stays the
  // current element for the checks below.
  for (Element* element; (element = reader.Next())->GetType() == Element::e_form;) {
    ++forms;
    // Ends the form when the loop body is left. The form has a "q" without its "Q": if that leaked
    // into the page, the matrix and the elements that follow would show it.
    const auto form = reader.ScopedFormBegin();
    ASSERT_EQ(ReadOn(reader), "r:f q ml:S");
  }
  EXPECT_EQ(forms, 200);
  EXPECT_EQ(reader.Current()->GetCTM().m_v, 19800);
  EXPECT_FALSE(reader.Next());
  EXPECT_TRUE(reader.End());
}

TEST(NestedContent, FormsAreDrawnWhereTheyAreShown) {
  ContentDoc doc;
  // The page moves by 100 and the form scales by 2 and moves by 10, so its content starts at x =
  // 110. Inner moves by 1 in that scaled space: 110 + 2 * 1 = 112.
  SDF::Obj* form = AddForm(doc, "Fm", "/Inner Do /Fm Do 0 0 1 1 re f", {2, 0, 0, 2, 10, 10});
  AddForm(doc, "Inner", "3 w 0 0 1 1 re f", {1, 0, 0, 1, 1, 0});
  ElementReaderImpl reader;
  reader.Begin(*doc.Stream("1 0 0 1 100 0 cm 5 w 0.5 0 0 rg /Fm Do 0 0 1 1 re S"), doc.resources);
  reader.Next();
  reader.FormBegin();
  reader.Next();
  reader.FormBegin();
  EXPECT_EQ(reader.Next()->GetCTM(), Matrix2D(2, 0, 0, 2, 112, 10));
  EXPECT_EQ(reader.GetCurrentGState()->GetLineWidth(), 3);
  // End tells whether the page itself was ended. Here it only leaves Inner, so reading goes on in
  // Fm.
  EXPECT_FALSE(reader.End());
  // The form doesn't draw itself once more.
  const Element& own = *reader.Next();
  EXPECT_EQ(Describe(own), "r:f");
  EXPECT_EQ(own.GetCTM(), Matrix2D(2, 0, 0, 2, 110, 10));
  // The width of 3 that Inner set went with it. What counts again is the 5 that Fm took over from
  // the page.
  EXPECT_EQ(own.GetGState().GetLineWidth(), 5);
  EXPECT_EQ(own.GetGState().GetFillColor()[0], 0.5);
  // The current element is a path, and only a form can be opened. The failed call must not add a
  // level, so the next End leaves Fm and makes its element current again.
  EXPECT_THROW(reader.FormBegin(), Common::Exception);
  EXPECT_FALSE(reader.End());
  EXPECT_EQ(reader.Current()->GetType(), Element::e_form);

  // One that can't be read opens nothing, so that there is nothing to end.
  form->PutName("Filter", "Nonsense");
  // The reader still stands on the form element, so the same form is opened a second time, now
  // with a filter that nobody knows.
  EXPECT_THROW(reader.ScopedFormBegin(), Common::Exception);
  EXPECT_EQ(Describe(*reader.Next()), "r:S");
  // True on the first call: had the failed begin left a level behind, this would be false.
  EXPECT_TRUE(reader.End());
}

// The resources of a form come before those of the page.
TEST(NestedContent, ResourcesOfTheInnermostContentComeFirst) {
  ContentDoc doc;
  SDF::Obj* page_font = doc.AddFont("F1");
  ContentDoc other;
  SDF::Obj* form = AddForm(doc, "Fm", "BT /F1 1 Tf (a) Tj /F2 1 Tf (b) Tj");
  // The form's own resources know F1 but not F2. The first must hide the page's font of that name,
  // the second must still be found on the page.
  SDF::Obj* own_font = form->PutDict("Resources")->PutDict("Font")->PutDict("F1");
  SDF::Obj* second_font = doc.AddFont("F2");
  ElementReaderImpl reader;
  reader.Begin(*doc.Stream("/Fm Do BT /F1 1 Tf (a) Tj"), doc.resources);
  reader.Next();
  reader.FormBegin();
  reader.Next();
  EXPECT_EQ(reader.Next()->GetGState().GetFontObj(), own_font);
  EXPECT_EQ(reader.Next()->GetGState().GetFontObj(), second_font);
  // Back on the page the same name F1 has to give the page's font again. The Next after this skips
  // the BT.
  reader.End();
  reader.Next();
  EXPECT_EQ(reader.Next()->GetGState().GetFontObj(), page_font);
}

// A pattern lies in the space of the content whose resources have it, not in that which uses it.
TEST(NestedContent, PatternsLieInTheSpaceOfTheirContent) {
  ContentDoc doc;
  // Both patterns share one content, which names P as its fill colour. For P that is the pattern
  // itself, which would have no end if it were followed.
  const auto make_pattern = [&](int paint_type) {
    SDF::Obj* pattern = doc.Stream("/P scn 0 0 1 1 re B");
    pattern->PutNumber("PatternType", 1);
    pattern->PutNumber("PaintType", paint_type);
    pattern->PutMatrix("Matrix", {3, 0, 0, 3, 0, 0});
    return pattern;
  };
  doc.Add("Pattern", "P", make_pattern(1));
  // A pattern space with a space below it: the 0.5 in front of /Own is a gray value that the
  // uncoloured cell is painted with.
  SDF::Obj* space = doc.Add("ColorSpace", "Uncolored", doc.doc->CreateIndirectArray());
  space->PushBackName("Pattern");
  space->PushBackName("DeviceGray");
  SDF::Obj* form = AddForm(doc, "Fm",
                           "7 0 0 7 0 0 cm 0 0 1 rg /Pattern cs /P scn 0 0 1 1 re f "
                           "/Uncolored cs 0.5 /Own scn 0 0 1 1 re f",
                           {1, 0, 0, 1, 10, 0});
  form->PutDict("Resources")->PutDict("Pattern")->Put("Own", make_pattern(2));

  ElementReaderImpl reader;
  reader.Begin(*doc.Stream("2 0 0 2 0 0 cm 4 w /Fm Do"), doc.resources);
  reader.Next();
  reader.FormBegin();
  const GState& of_page = reader.Next()->GetGState();
  // P is in the page's resources, so its space is that of the page before any "cm". Neither the
  // page's scale of 2 nor the form's matrix or its 7 counts.
  EXPECT_EQ(reader.GetPatternBaseMatrix(of_page, true), Matrix2D());
  reader.PatternBegin(of_page, true);
  const Element& cell = *reader.Next();
  EXPECT_EQ(cell.GetCTM(), Matrix2D(3, 0, 0, 3, 0, 0));
  // The 4 was set by the page's content, after the state that P starts from, so the cell has the
  // initial width.
  EXPECT_EQ(cell.GetGState().GetLineWidth(), 1);
  // It has set itself as its colour: that is black.
  EXPECT_EQ(cell.GetGState().GetFillColorSpace().GetType(), ColorSpace::e_device_rgb);
  reader.End();

  const GState& of_form = reader.Next()->GetGState();
  // Own belongs to the form: the page's scale of 2 times the form's move by 10 gives 20. The "7 0
  // 0 7 0 0 cm" comes later, inside the form, and is left out.
  const Matrix2D base(2, 0, 0, 2, 20, 0);
  EXPECT_EQ(reader.GetPatternBaseMatrix(of_form, true), base);
  reader.PatternBegin(of_form, true);
  const Element& uncolored = *reader.Next();
  // With the pattern's own scale that makes 6 0 0 6 20 0.
  EXPECT_EQ(uncolored.GetCTM(), base * Matrix2D(3, 0, 0, 3, 0, 0));
  EXPECT_EQ(uncolored.GetGState().GetLineWidth(), 4);  // as the form began
  // The cell strokes too, and takes the gray for it although the form only set it for filling. Its
  // own "/P scn" changes nothing.
  EXPECT_EQ(uncolored.GetGState().GetStrokeColorSpace().GetType(), ColorSpace::e_device_gray);
  EXPECT_EQ(uncolored.GetGState().GetStrokeColor()[0], 0.5);
  reader.End();
  // With the third argument set, the cell is read in its own space: neither the base nor the
  // pattern's matrix is applied.
  reader.PatternBegin(of_form, true, true);
  EXPECT_EQ(reader.Next()->GetCTM(), Matrix2D());
}

// The content of a mask may set the state that has this very mask.
TEST(NestedContent, SoftMasksLieWhereTheyWereSet) {
  ContentDoc doc;
  SDF::Obj* mask = doc.Add("ExtGState", "G", doc.doc->CreateIndirectDict())->PutDict("SMask");
  SDF::Obj* group = doc.Form("/G gs 0 0 1 1 re f");
  group->PutMatrix("Matrix", {1, 0, 0, 1, 5, 0});
  group->PutDict("Group")->PutName("S", "Transparency");
  mask->PutName("S", "Luminosity");
  mask->Put("G", group);
  ElementReaderImpl reader;
  // The mask is set between two scalings. Only the 2 before "/G gs" counts for it, not the 9
  // behind: the group's move by 5 becomes 10.
  reader.Begin(*doc.Stream("2 0 0 2 0 0 cm /G gs 9 0 0 9 0 0 cm 0 0 1 1 re f"), doc.resources);
  EXPECT_TRUE(reader.Next()->GetGState().GetSoftMask());
  reader.SoftMaskBegin();
  const Element& inner = *reader.Next();
  EXPECT_EQ(inner.GetCTM(), Matrix2D(2, 0, 0, 2, 10, 0));
  // The group has just set G, which has this mask. It must not be in force here, or the mask would
  // need itself to be drawn.
  EXPECT_FALSE(inner.GetGState().GetSoftMask());
  EXPECT_FALSE(reader.Next());
  // Only the mask has ended. The page is still open but has nothing left, so the next read gives
  // null.
  EXPECT_FALSE(reader.End());
  EXPECT_FALSE(reader.Next());
}

// Glyphs of Type 3 fonts are drawn at their character, in the colour of the text, whatever they say after "d1".
TEST(NestedContent, GlyphsThatAreContent) {
  ContentDoc doc;
  SDF::Obj* font = doc.AddFont("F1");
  font->PutName("Subtype", "Type3");
  font->PutMatrix("FontMatrix", {0.01, 0, 0, 0.01, 0, 0});
  font->PutRect("FontBBox", 0, 0, 100, 100);
  font->PutNumber("FirstChar", 97);
  font->PutNumber("LastChar", 98);
  SDF::Obj* widths = font->PutArray("Widths");
  widths->PushBackNumber(50);
  widths->PushBackNumber(50);
  SDF::Obj* differences = font->PutDict("Encoding")->PutArray("Differences");
  differences->PushBackNumber(97);
  differences->PushBackName("square");
  // The glyph tries to turn green, which "d1" forbids, and then shows its own character, which
  // would lead into itself again.
  font->PutDict("CharProcs")->Put("square", doc.Stream("50 0 0 0 9 9 d1 0 1 0 rg 0 0 9 9 re B BT /F1 1 Tf (a) Tj"));

  ElementReaderImpl reader;
  reader.Begin(*doc.Stream("1 0 0 rg BT /F1 10 Tf 1 0 0 1 0 7 Tm (aba) Tj ET 0 0 1 1 re f"), doc.resources);
  reader.Next();
  const Element& text = *reader.Next();
  CharIterator character = text.GetCharIterator();
  const CharData first = *character;
  character.Next();
  const CharData without_glyph = *character;
  character.Next();
  const CharData last = *character;
  // A width of 50 is 0.5 by the font matrix and 5 at size 10. The "b" has no procedure but still
  // advances, so the third character is at 2 * 5.
  EXPECT_EQ(last.x, 10);
  {
    const auto glyph = reader.ScopedType3FontBegin(last);
    const Element& square = *reader.Next();
    // Font matrix times size is 0.01 * 10 = 0.1. The origin is the character's x of 10 and the 7
    // from Tm.
    EXPECT_EQ(square.GetCTM(), Matrix2D(0.1, 0, 0, 0.1, 10, 7));
    EXPECT_EQ(square.GetGState().GetFillColor()[0], 1);
    // The text's fill colour is used for strokes as well.
    EXPECT_EQ(square.GetGState().GetStrokeColor()[0], 1);
    reader.Next();
    reader.Next();
    // A glyph inside itself opens as an empty content instead of failing. It is closed before the
    // outer one, as locals go in reverse order.
    const auto same_glyph = reader.ScopedType3FontBegin(first);
    EXPECT_FALSE(reader.Next());
  }
  {
    // A character without a procedure also opens a level, so callers can pair begin and end
    // without asking first.
    const auto glyph = reader.ScopedType3FontBegin(without_glyph);
    EXPECT_FALSE(reader.Next());
  }
  EXPECT_EQ(ReadOn(reader), "ET r:f");
  // The text element has been left, so there is nothing that the character could belong to.
  EXPECT_THROW(reader.Type3FontBegin(first), Common::Exception);
}

// Callers go a level deeper for each form.
TEST(NestedContent, DepthHasALimit) {
  ContentDoc doc;
  for (int i = 0; i < 1000; ++i)
    AddForm(doc, std::to_string(i).c_str(), "/" + std::to_string(i + 1) + " Do 0 0 1 1 re f");
  ElementReaderImpl reader;
  reader.Begin(*doc.Stream("/0 Do"), doc.resources);
  int depth = 0;
  // The depth is raised only after FormBegin has succeeded, so at the exception it is the number
  // of forms that are open.
  EXPECT_THROW(for (; reader.Next(); ++depth) reader.FormBegin(), Common::Exception);
  EXPECT_GT(depth, 50);
  EXPECT_LT(depth, 500);
  // The refused form is skipped like an unopened one: the deepest open form goes on with its
  // rectangle.
  EXPECT_EQ(ReadOn(reader), "r:f");
  while (!reader.End()) --depth;
  // One End for each form that was opened, and then the page's own.
  EXPECT_EQ(depth, 0);
}

}  // namespace
}  // namespace qox::PDF
