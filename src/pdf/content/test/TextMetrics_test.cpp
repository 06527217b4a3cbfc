/*
 * Checks where characters and the pen end up when text is shown, for a standard font and for a
 * Type 3 font. The fixture makes both fonts once. Show then starts a content and reads on to its
 * first text element, and each test ends that content before the next one begins.
 */
#include <gtest/gtest.h>

#include "ContentTrace.h"

namespace qox::PDF {
namespace {

struct TextMetricsTest : testing::Test {
  TextMetricsTest() {
    SDF::Obj* font = doc.AddFont("F");
    font->PutName("Subtype", "Type1");
    font->PutName("BaseFont", "Helvetica");
    SDF::Obj* drawn = doc.AddFont("T");
    drawn->PutName("Subtype", "Type3");
    drawn->PutDict("CharProcs");
    drawn->PutMatrix("FontMatrix", {0.01, 0, 0, 0.01, 0, 0});
    drawn->PutArray("Widths")->PushBackNumber(50);
    drawn->PutNumber("FirstChar", 'a');
  }

  // The first text that the content shows
  Element& Show(const std::string& content) {
    reader.Begin(*doc.Stream("BT " + content), doc.resources);
    while (reader.Next()->GetType() != Element::e_text) {
    }
    return *reader.Current();
  }

  ContentDoc doc;
  ElementReaderImpl reader;
};

TEST_F(TextMetricsTest, AdvancesFollowTheTextState) {
  // At size 10, "A" and "B" are 6.67 wide and the space is 2.78. With 1 Tc, 2 Tw and 50 Tz the
  // last character starts at (6.67 + 1 + 2.78 + 1 + 2) / 2 = 6.725.
  const struct {
    const char* content;
    double first, last, end;  // x of the first and last character, and of the pen
  } kCases[] = {
      {"/F 10 Tf (A B) Tj", 0, 9.45, 16.12},
      {"/F 10 Tf 1 Tc 2 Tw 50 Tz (A B) Tj", 0, 6.725, 10.56},
      {"/F 10 Tf [1000 (A)] TJ", -10, -10, -3.33},
      {"/F 10 Tf [(A) -500 (A)] TJ", 0, 0, 6.67},
      {"/T 10 Tf (aa) Tj", 0, 5, 10},
  };
  for (const auto& c : kCases) {
    const Element& text = Show(c.content);
    CharIterator at = text.GetCharIterator();
    EXPECT_NEAR(at->x, c.first, 1e-9) << c.content;
    double last = 0, x = 0, y = 0;
    for (; at != text.GetCharIteratorEnd(); at.Next()) last = at->x;
    text.GetCurrentPoint(x, y);
    EXPECT_NEAR(last, c.last, 1e-9) << c.content;
    EXPECT_NEAR(x, c.end, 1e-9) << c.content;
    reader.End();
  }
  Show("/F 10 Tf 3 Ts [(A) -500 (B)] TJ");
  const Element& second = *reader.Next();
  // Each string of a TJ is an element of its own: 6.67 for the "A", and -500 moves on by 5.
  EXPECT_NEAR(second.GetCharIterator()->x, 11.67, 1e-9);
  EXPECT_EQ(second.GetCharIterator()->y, 3);
  EXPECT_EQ(second.GetTextString(), UString(u"B"));
}

}  // namespace
}  // namespace qox::PDF
