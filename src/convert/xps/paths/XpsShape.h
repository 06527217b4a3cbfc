// What a brush paints: a path or a text, as operators.
#pragma once

#include "convert/xps/brushes/XpsBrush.h"

namespace qox::XPS {

struct XpsShape {
  enum Kind : uint8_t { even_odd, winding, stroke, text };
  Kind kind;
  std::string operators;    // without the one that paints a path
  double bold_outline = 0;  // width of a line around letters; 0: none
};

XpsShape GetRectShape(const Rect& rect, int decimals);
// Strokes can't be painted with pictures: their outlines can.
void PaintShape(XpsOutput& out, const XpsShape& shape, const XpsPaint& paint);

}  // namespace qox::XPS
