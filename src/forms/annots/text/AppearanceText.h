// Plain text of looks: captions, stamps, text boxes and form fields. It is set with the widths of one font, line by
// line.
//
//   out.WriteElement(builder.CreateTextBegin());
//   WriteText(text, {rect, FindTextFont(doc, "Helv", text), 12}, builder, out);
//   out.WriteElement(builder.CreateTextEnd());
#pragma once

#include "pdf/content/ElementBuilder.h"
#include "pdf/content/ElementWriter.h"

namespace qox::PDF {

constexpr double kLineHeight = 1.2;  // of the font size

// A font of the document that has the text: a standard one without a program if it can. Names are those of fonts, or
// the short ones that forms use, as Helv.
Font FindTextFont(SDF::SDFDoc& doc, StringRef name, const UString& text);

struct TextExtent {
  double width = 0, height = 0;  // of the widest line, and of all lines
};
TextExtent MeasureText(const UString& text, const Font& font, double size);
double GetTextDepth(const UString& text, const Font& font, double size);  // how far glyphs go below the baseline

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
// Wraps the text at blanks, commas, full stops and ideographs; what is too long for a line is cut anywhere.
WrittenText WriteText(const UString& text, const TextBox& box, ElementBuilder& builder, ElementWriter& out);

// Text of one line as it is drawn, from left to right.
UString ToDrawnOrder(const UString& line);

}  // namespace qox::PDF
