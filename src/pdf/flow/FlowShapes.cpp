/*
 * Paints the shapes of a layout as PDF paths: the fill first, then a picture clipped to the shape,
 * then the line. DrawShape decides whether one path object can carry both fill and line, and
 * builds a fresh path with its own state for each object. Gradients are set last, because they
 * replace the plain colours and their soft mask needs the finished path. FormatClip walks the same
 * steps but returns operators as text.
 */
#include "pdf/flow/FlowShapes.h"

#include "base/text/NumberFormat.h"
#include "base/values/PackedColor.h"
#include "pdf/colour/ColorSpace.h"
#include "pdf/content/ElementBuilder.h"
#include "pdf/flow/FlowGradients.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {
namespace {

using Layout::Shape;
using Layout::ToPoints;

// Steps use up the points in order: one for a move or a line, three for a curve, none for a close.
// So move, line, curve, close takes points 0, 1 and 2 to 4, and the shape must hold as many as its
// steps ask for.
void AddPath(const Shape& shape, Point pen, ElementBuilderImpl& path) {
  const auto x = [&](size_t i) { return pen.x + ToPoints(shape.points[i].x); };
  // Layouts count downwards and PDF upwards: with the pen at 700, a place 10 points down lies at
  // 690.
  const auto y = [&](size_t i) { return pen.y - ToPoints(shape.points[i].y); };
  size_t next = 0;
  for (const Shape::Step step : shape.steps) {
    const size_t i = next;
    switch (step) {
      case Shape::Step::move:
        path.MoveTo(x(i), y(i));
        next = i + 1;
        break;
      case Shape::Step::line:
        path.LineTo(x(i), y(i));
        next = i + 1;
        break;
      case Shape::Step::curve:
        path.CurveTo(x(i), y(i), x(i + 1), y(i + 1), x(i + 2), y(i + 2));
        next = i + 3;
        break;
      case Shape::Step::close:
        path.ClosePath();
        break;
    }
  }
}

void SetFill(const Shape& shape, GState& state) {
  state.SetFillColorSpace(ColorSpace::CreateDeviceRGB());
  state.SetFillColor(UnpackColor(shape.fill));
  // The top byte is the opacity: 0x80 gives 128 / 255, about 0.5.
  state.SetFillOpacity((shape.fill >> 24) / 255.0);
}

void SetStroke(const Shape& shape, GState& state) {
  state.SetStrokeColorSpace(ColorSpace::CreateDeviceRGB());
  state.SetStrokeColor(UnpackColor(shape.stroke));
  state.SetStrokeOpacity((shape.stroke >> 24) / 255.0);
}

void SetLine(const Shape& shape, GState& state) {
  state.SetLineWidth(ToPoints(shape.width));
  state.SetLineCap(static_cast<uint32_t>(shape.cap));
  state.SetLineJoin(static_cast<uint32_t>(shape.join));
  state.SetMiterLimit(shape.miter_limit);
  std::vector<double> dashes;
  for (const Layout::Unit dash : shape.dashes) dashes.push_back(ToPoints(dash));
  if (!dashes.empty()) state.SetDashPattern(dashes, 0);
}

void SetGradients(const Layout::Gradient* fill, const Layout::Gradient* stroke, Point pen, const Matrix2D& transform,
                  SDF::Document& doc, const ElementBuilderImpl& path) {
  GState& state = path.State();
  const auto make = [&](const Layout::Gradient& gradient) {
    return MakeGradientPattern(doc, gradient, pen, transform, GradientShows::colors);
  };
  if (fill) {
    state.SetFillColorSpace(ColorSpace::CreatePattern());
    state.SetFillColor(make(*fill));
    // SetFill took the opacity from the plain colour, which may be 0 under a gradient and would
    // hide it.
    state.SetFillOpacity(1);
  }
  if (stroke) {
    state.SetStrokeColorSpace(ColorSpace::CreatePattern());
    state.SetStrokeColor(make(*stroke));
    state.SetStrokeOpacity(1);
  }
  // The patterns carry colours only, so see-through stops need a soft mask. DrawShape divides the
  // painting in such cases, so a mask is made for the fill or for the line, not for both at once.
  if ((!fill || !IsTransparent(*fill)) && (!stroke || !IsTransparent(*stroke))) return;
  const SoftMask mask = MakeGradientSoftMask(doc, fill, stroke, pen, path);
  state.SetSoftMask(&mask);
}

// Draws the picture of a shape, which lies between its fill and its line.
void DrawPicture(const Shape& shape, Point pen, const Matrix2D& transform, FlowPictures& pictures,
                 ElementWriter& writer) {
  // The clip ends with the group. Otherwise it would cut off the outer half of the line that is
  // drawn afterwards.
  ElementBuilder group;
  writer.WriteElement(group.CreateGroupBegin());
  ElementBuilderImpl clip;
  clip.Prepare();
  AddPath(shape, pen, clip);
  clip.Clip(!shape.even_odd);
  clip.EndPath();
  writer.WriteElement(clip);
  const Layout::Area& area = shape.picture->area;
  // The area hangs down from its upper left corner, while the rectangle starts at the lower one:
  // with the pen at 700, a y of 10 and a height of 50 reach from 640 to 690.
  const double left = pen.x + ToPoints(area.x), top = pen.y - ToPoints(area.y);
  pictures.Draw(*shape.picture, {left, top - ToPoints(area.height), left + ToPoints(area.width), top}, transform,
                writer);
  writer.WriteElement(group.CreateGroupEnd());
}

}  // namespace

std::string FormatClip(const Shape& shape, Point pen) {
  std::string text;
  size_t next = 0;
  for (const Shape::Step step : shape.steps) {
    const auto [count, letter] = step == Shape::Step::close   ? std::pair(0, 'h')
                                 : step == Shape::Step::curve ? std::pair(3, 'c')
                                                              : std::pair(1, step == Shape::Step::move ? 'm' : 'l');
    for (int i = 0; i < count; ++i, ++next)
      text += FormatDouble(pen.x + ToPoints(shape.points[next].x), 6) + ' ' +
              FormatDouble(pen.y - ToPoints(shape.points[next].y), 6) + ' ';
    text += letter;
    text += ' ';
  }
  return text + "W n";
}

void DrawShape(const Shape& shape, Point pen, const Matrix2D& transform, FlowPictures& pictures,
               ElementWriter& writer) {
  if (shape.steps.empty()) return;
  // A gradient without stops counts as none, and the plain colour takes its place.
  const auto get = [](const std::shared_ptr<const Layout::Gradient>& gradient) {
    return gradient && !gradient->stops.empty() ? gradient.get() : nullptr;
  };
  const Layout::Gradient *fill = get(shape.fill_gradient), *stroke = get(shape.stroke_gradient);
  const bool is_filled = fill || shape.fill >> 24, is_stroked = stroke || shape.stroke >> 24;
  const auto draw = [&](bool fills, bool strokes) {
    if (!fills && !strokes) return;
    ElementBuilderImpl path;
    path.Prepare();
    GState& state = path.State();
    if (fills) SetFill(shape, state);
    if (strokes) SetStroke(shape, state), SetLine(shape, state);
    state.SetBlendMode(GetBlendMode(shape.blend));
    AddPath(shape, pen, path);
    path.PaintPath(fills, strokes, !shape.even_odd);
    SetGradients(fills ? fill : nullptr, strokes ? stroke : nullptr, pen, transform, pictures.GetDoc(), path);
    writer.WritePlacedElement(path);
  };
  // Of a line that the area shines through, viewers would show only what lies behind both.
  const bool shines = stroke ? IsTransparent(*stroke) : shape.stroke >> 24 != 0xFF;
  const bool is_divided = is_filled && is_stroked && (shines || (fill && IsTransparent(*fill)));
  if (!shape.picture && !is_divided) return draw(is_filled, is_stroked);
  draw(is_filled, false);
  if (shape.picture) DrawPicture(shape, pen, transform, pictures, writer);
  draw(false, is_stroked);
}

}  // namespace qox::PDF
