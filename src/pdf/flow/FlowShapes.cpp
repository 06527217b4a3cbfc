#include "pdf/flow/FlowShapes.h"

#include "base/values/PackedColor.h"
#include "pdf/colour/ColorSpace.h"
#include "pdf/content/ElementBuilderImpl.h"

namespace qox::PDF {
namespace {

using Layout::Shape;
using Layout::ToPoints;

void AddPath(const Shape& shape, Point pen, ElementBuilderImpl& path) {
  const auto x = [&](size_t i) { return pen.x + ToPoints(shape.points[i].x); };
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

}  // namespace

void DrawShape(const Shape& shape, Point pen, ElementWriter& writer) {
  const bool is_filled = shape.fill >> 24, is_stroked = shape.stroke >> 24;
  if (shape.steps.empty() || !(is_filled || is_stroked)) return;
  ElementBuilderImpl path;
  path.Prepare();
  GState& state = path.State();
  if (is_filled) {
    state.SetFillColorSpace(ColorSpace::CreateDeviceRGB());
    state.SetFillColor(UnpackColor(shape.fill));
    state.SetFillOpacity((shape.fill >> 24) / 255.0);
  }
  if (is_stroked) {
    state.SetStrokeColorSpace(ColorSpace::CreateDeviceRGB());
    state.SetStrokeColor(UnpackColor(shape.stroke));
    state.SetStrokeOpacity((shape.stroke >> 24) / 255.0);
    state.SetLineWidth(ToPoints(shape.width));
    state.SetLineCap(static_cast<uint32_t>(shape.cap));
    state.SetLineJoin(static_cast<uint32_t>(shape.join));
    std::vector<double> dashes;
    for (const Layout::Unit dash : shape.dashes) dashes.push_back(ToPoints(dash));
    if (!dashes.empty()) state.SetDashPattern(dashes, 0);
  }
  AddPath(shape, pen, path);
  path.PaintPath(is_filled, is_stroked, !shape.even_odd);
  writer.WritePlacedElement(path);
}

}  // namespace qox::PDF
