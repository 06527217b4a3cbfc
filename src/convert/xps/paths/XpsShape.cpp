/*
 * Paints shapes with what a brush gives. PaintShape deals with opacity 0 and masks, then Paint
 * sets the color or pattern and paints; for a picture, DrawPicture clips to the shape and draws
 * the picture inside.
 */
#include "convert/xps/paths/XpsShape.h"

#include "convert/paint/PathMarkup.h"

namespace qox::XPS {
namespace {

void Clip(XpsOutput& out, const XpsShape& shape) {
  if (shape.kind == XpsShape::text) {
    // Mode 7 shows nothing and adds the letters to the clip. It isn't set back here, as the group
    // of DrawPicture ends it.
    out.Write("7 Tr\n");
    return out.Write(shape.operators);
  }
  out.Write(shape.operators);
  out.Write(shape.kind == XpsShape::winding ? "W n\n" : "W* n\n");
}

void DrawPicture(XpsOutput& out, const XpsShape& shape, const XpsPaint& paint) {
  const XpsOutput::Group group(out);
  Clip(out, shape);
  if (!paint.frame.empty()) {
    out.Write(paint.frame);
    out.Write("W n\n");
  }
  out.SetOpacity(paint.opacity);
  out.Draw(*paint.picture, paint.place);
}

void SetPaint(XpsOutput& out, bool strokes, const XpsPaint& paint) {
  paint.pattern ? out.SetPattern(strokes, *paint.pattern) : out.SetColor(strokes, paint.color);
}

void Paint(XpsOutput& out, const XpsShape& shape, const XpsPaint& paint) {
  if (paint.picture) return DrawPicture(out, shape, paint);
  out.SetOpacity(paint.opacity);
  SetPaint(out, shape.kind == XpsShape::stroke, paint);
  // Mode 2 fills and strokes letters, so the stroke needs the same paint. There is no group around
  // this and the output doesn't track the mode, hence the 0 Tr afterwards.
  if (shape.bold_outline > 0) {
    SetPaint(out, true, paint);
    std::string pen;
    PDF::AppendNumber(pen, shape.bold_outline, 4);
    out.SetPen(pen + " w 0 J 0 j 10 M [] 0 d\n");
    out.Write("2 Tr\n");
  }
  out.Write(shape.operators);
  if (shape.bold_outline > 0) out.Write("0 Tr\n");
  // In the order of Kind; text needs none, as its operators show it themselves.
  constexpr const char* kOperators[] = {"f*\n", "f\n", "S\n", ""};
  out.Write(kOperators[shape.kind]);
}

}  // namespace

XpsShape GetRectShape(const Rect& rect, int decimals) { return {XpsShape::winding, GetRectPath(rect, decimals)}; }

void PaintShape(XpsOutput& out, const XpsShape& shape, const XpsPaint& paint) {
  if (paint.opacity <= 0) {
    if (shape.kind != XpsShape::text) return;
    out.Write("3 Tr\n");  // it can still be found
    out.Write(shape.operators);
    return out.Write("0 Tr\n");
  }
  if (!paint.mask) return Paint(out, shape, paint);
  // Ends the mask, which must be set inside it and before the painting.
  const XpsOutput::Group group(out);
  out.SetMask(*paint.mask);
  Paint(out, shape, paint);
}

}  // namespace qox::XPS
