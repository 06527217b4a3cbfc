// Where the text of a field stands in its box: on one line, on many, or with a cell for each letter.
//
// A size of 0 asks for letters as large as fit; those of several lines have 4 to 12 points.
#pragma once

#include "forms/fields/WidgetFrame.h"
#include "pdf/font/Font.h"

namespace qox::PDF {

struct FieldText {
  UString text;
  double width_factor = 1;  // of the room for a line
  Font font;
  double size = 0, leading = 0;
};

// Inside of text that has begun.
void WriteFieldText(const FieldText& text, const Widget& widget, const UprightBox& box, AppearanceStream& appearance);

// Writes a line in the font of the builder's state.
void WriteTextLine(const UString& line, const Font& font, Point place, AppearanceStream& appearance);

}  // namespace qox::PDF
