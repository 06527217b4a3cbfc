// The text that an annotation shows in a box: of text boxes and redactions.
#pragma once

#include "pdf/annot/AppearanceStream.h"

namespace qox::PDF {

struct AnnotTextStyle {
  std::string font = "Helvetica";
  double size = 12;
  ColorPt rgb;
  int align = 0;         // 0 left, 1 centred, 2 right
  int32_t rotation = 0;  // in degrees, by quarters
  double opacity = 1;
  double spacing = 0, leading = 0, stretch = 100;  // of text in XHTML: see TextAppearance
};

// Text that is too long is cut off at the bottom.
void DrawAnnotText(const UString& text, const AnnotTextStyle& style, const Rect& box, AppearanceStream& appearance);

// Text in XHTML, whose formats go before the style of the annotation. `css` are declarations that hold for all of it,
// and `plain` is what it says without its formats.
struct RichText {
  std::string xhtml, css, plain;
};
void DrawAnnotText(const RichText& text, const AnnotTextStyle& style, const Rect& box, AppearanceStream& appearance);

// The text in the lines that a viewer has made of it; the text itself when there are none.
UString GetWrappedText(const Annot& annot, const UString& text);

}  // namespace qox::PDF
