// Plain text of appearances: captions, stamps, text boxes and form fields. It is set with the widths of one font, line
// by line.
//
//   out.WriteElement(builder.CreateTextBegin());
//   WriteText(text, {rect, FindTextFont(doc, "Helv", text), 12}, builder, out);
//   out.WriteElement(builder.CreateTextEnd());
#pragma once

#include <string_view>
#include <unordered_map>
#include <vector>

#include "pdf/content/ElementBuilder.h"
#include "pdf/content/ElementWriter.h"

namespace qox::PDF {

constexpr double kLineHeight = 1.2;  // of the font size

// A font of the document that has the text: a standard one without a program if it can. Names are those of fonts, or
// the short ones that forms use, as Helv.
Font FindTextFont(SDF::Document& doc, StringRef name, const UString& text);

// How wide characters of a font are, as shares of its size.
class TextWidths {
public:
  explicit TextWidths(const Font& font) : m_font(font) {}

  double Of(char16_t unit);
  double Of(std::u16string_view text);

private:
  double Measure(char16_t unit) const;

  const Font& m_font;
  std::unordered_map<char16_t, double> m_widths;
};

// Wraps the text at blanks, commas, full stops and ideographs; what is too long for a line is cut anywhere. Lines lack
// the blanks at their ends. The room is a share of the font size, too.
std::vector<std::u16string_view> BreakIntoLines(std::u16string_view text, double room, size_t most, TextWidths& widths);

// Captions break only where they say so. Each line comes as it is drawn.
std::vector<UString> GetCaptionLines(const UString& caption);

struct TextExtent {
  double width = 0, height = 0;  // of the widest line, and of all lines
};
TextExtent MeasureText(const UString& text, const Font& font, double size);
struct InkRange {
  double bottom = 0, top = 0;  // from the baseline, which is always inside
};
InkRange GetInkRange(const UString& text, const Font& font, double size);

struct TextBox {
  Rect rect;
  Font font;
  double size = 12;
  int align = 0;  // 0 left, 1 centred, 2 right
};
struct WrittenText {
  UString rest;       // what didn't fit
  double bottom = 0;  // how far down the text came
};
// Wraps the text as BreakIntoLines does.
WrittenText WriteText(const UString& text, const TextBox& box, ElementBuilder& builder, ElementWriter& out);

// Text of one line as it is drawn, from left to right. Its paragraph may run the other way than the line begins.
UString ToDrawnOrder(const UString& line, bool from_right);
UString ToDrawnOrder(const UString& line);

}  // namespace qox::PDF
