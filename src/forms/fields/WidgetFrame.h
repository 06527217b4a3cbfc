// What all widgets have behind their content: a background and a border in the colours of /MK.
#pragma once

#include "pdf/annot/AppearanceStream.h"
#include "pdf/annot/Widget.h"

namespace qox::PDF {

// The box of an appearance that is drawn upright, with its lower left corner at the origin; the widget turns it by
// quarters.
struct UprightBox {
  explicit UprightBox(const Widget& widget);
  Rect GetRect() const { return Rect(0, 0, width, height); }
  Matrix2D GetMatrix() const;  // of the form

  double width, height;
  int32_t rotation;  // 0, 90, 180 or 270
};

// Colours have one, three or four components; any other number is no colour.
bool HasColor(int components);

// Paints the shape with the border colour, the background colour or both, as far as the widget has them.
void PaintFrame(const Widget& widget, Element& shape, bool border, bool background, AppearanceStream& appearance);

// The frame of text and choice fields, and a clip for what they hold.
void DrawFieldFrame(const Widget& widget, const UprightBox& box, const RefreshOptions& options,
                    AppearanceStream& appearance);

// The width of the border, with its shades when it looks raised or sunken.
double GetFrameWidth(const Widget& widget);

}  // namespace qox::PDF
