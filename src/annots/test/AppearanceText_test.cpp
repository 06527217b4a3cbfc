/*
 * Checks how text is broken into lines inside a box. Each case writes its text into a content
 * stream, compares the part that didn't fit, and reads the stream back to see which lines were
 * drawn and where they end.
 */
#include "annots/text/AppearanceText.h"

#include <gtest/gtest.h>

#include "pdf/content/ElementReader.h"
#include "pdf/doc/PDFDoc.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {
namespace {

TEST(AppearanceText, WrapsWhatIsTooLongAndReturnsWhatDoesntFit) {
  // Spaces at a break vanish, and an empty line draws nothing. A word that is too wide breaks
  // between letters, and its last piece shares a line with the next word. If not even one letter
  // fits, all the text comes back.
  const struct {
    const char16_t* text;
    double width, height;
    const char16_t *lines, *rest;  // the lines that are drawn, each with a bar behind it
  } kCases[] = {
      {u"The quick brown fox", 60, 100, u"The quick|brown fox|", u""},
      {u"The quick  brown fox", 60, 24, u"The quick|brown fox|", u""},
      {u"The quick brown fox", 60, 12, u"The quick|", u"brown fox"},
      {u"a\r\nb\n\nc\rd", 60, 100, u"a|b|c|d|", u""},
      {u"mmmmmmm mm", 30, 100, u"mmm|mmm|m mm|", u""},
      {u"one,two", 30, 100, u"one,|two|", u""},
      {u"narrow", 4, 100, u"", u"narrow"},
      {u"1 \xD800 2", 60, 100, u"1 \xD800 2|", u""},  // half a character
      {u"\x5D0\x5D1 12", 60, 100, u"12 \x5D1\x5D0|", u""},
  };
  const RefPtr<SDF::Document> doc = PDFDoc().GetHandle();
  for (const auto& c : kCases) {
    const UString text(c.text);
    ElementBuilder builder;
    ElementWriter writer;
    writer.Begin(*doc);
    const TextBox box{{0, 0, c.width, c.height}, FindTextFont(*doc, "Helv", text), 10, 2};
    writer.WriteElement(builder.CreateTextBegin());
    EXPECT_EQ(WriteText(text, box, builder, writer).rest, UString(c.rest));
    writer.WriteElement(builder.CreateTextEnd());
    SDF::Obj& content = *writer.End();

    UString lines;
    ElementReader reader;
    reader.Begin(content, nullptr);
    while (const Element* const element = reader.Next()) {
      if (element->GetType() != Element::e_text) continue;
      lines += element->GetTextString() + UString(u"|");
      // Start plus length is the right edge of the box, so each line must be aligned to the right.
      EXPECT_NEAR(element->GetTextMatrix().m_h + element->GetTextLength(), c.width, 0.01);
    }
    EXPECT_EQ(lines, UString(c.lines)) << text.ConvertToUtf8() << ": " << lines.ConvertToUtf8();
  }
}

}  // namespace
}  // namespace qox::PDF
