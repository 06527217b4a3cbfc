/*
 * Turns gradients of a layout into shading patterns, and their transparency into soft masks.
 * MakeGradientPattern writes the geometry and a function of the stops, in which PutColor puts
 * either the colours or the opacities as grey. MakeGradientSoftMask paints a copy of the path with
 * patterns of the second kind into a form, whose brightness then serves as the mask. The pattern
 * of colours leaves opacity out, so a gradient for which IsTransparent is true needs both.
 */
#include "pdf/flow/FlowGradients.h"

#include <algorithm>

#include "base/values/PackedColor.h"
#include "pdf/content/ElementWriter.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {
namespace {

using Layout::Gradient;
using Layout::ToPoints;
using SDF::N;

void PutColor(SDF::Obj& function, const char* key, uint32_t color, GradientShows shows) {
  // The top byte is the opacity: 0x80 gives 128 / 255, about 0.5, as an equal level of red, green
  // and blue.
  const double opacity = (color >> 24) / 255.0;
  const ColorPt point = shows == GradientShows::opacity ? ColorPt(opacity, opacity, opacity) : UnpackColor(color);
  SDF::Obj& numbers = *function.PutArray(key);
  for (int i = 0; i < 3; ++i) numbers.PushBackNumber(point[i]);
}

void AddGradientSegmentFunction(SDF::Obj& functions, uint32_t from, uint32_t to, GradientShows shows) {
  SDF::Obj& function = *functions.PushBackDict();
  function.PutNumber("FunctionType", 2);
  // An exponent of 1 makes the change from C0 to C1 even.
  function.PutNumber("N", 1);
  SDF::Obj& domain = *function.PutArray(N::Domain);
  for (const double number : {0, 1}) domain.PushBackNumber(number);
  PutColor(function, "C0", from, shows);
  PutColor(function, "C1", to, shows);
}

void PutFunction(SDF::Obj& shading, const Gradient& gradient, GradientShows shows) {
  SDF::Obj& function = *shading.PutDict("Function");
  function.PutNumber("FunctionType", 3);
  SDF::Obj& domain = *function.PutArray(N::Domain);
  for (const double number : {0, 1}) domain.PushBackNumber(number);
  SDF::Obj &functions = *function.PutArray("Functions"), &bounds = *function.PutArray(N::Bounds),
           &encode = *function.PutArray(N::Encode);
  // Needs at least one stop. Starting with the first stop's own colour makes the function before
  // it constant.
  uint32_t last = gradient.stops.front().color;
  for (const Gradient::Stop& stop : gradient.stops) {
    AddGradientSegmentFunction(functions, last, stop.color, shows);
    // Each stop ends one function, and one more follows the loop. Stops at 0.25 and 0.75 give
    // three functions and two bounds, one bound fewer than functions, as a stitching function
    // demands.
    bounds.PushBackNumber(stop.place);
    last = stop.color;
  }
  AddGradientSegmentFunction(functions, last, last, shows);
  // Every function gets its whole range from 0 to 1, however narrow its space between the bounds
  // is.
  for (size_t i = 0; i < functions.Size(); ++i)
    for (const double number : {0, 1}) encode.PushBackNumber(number);
}

}  // namespace

PatternColor MakeGradientPattern(SDF::Document& doc, const Gradient& gradient, Point pen, const Matrix2D& matrix,
                                 GradientShows shows) {
  const bool is_radial = gradient.type == Gradient::Type::radial;
  SDF::Obj& pattern = *doc.CreateIndirectDict();
  pattern.PutName(N::Type, N::Pattern);
  pattern.PutNumber("PatternType", 2);
  pattern.PutMatrix("Matrix", matrix);
  SDF::Obj& shading = *pattern.PutDict(N::Shading);
  shading.PutNumber("ShadingType", is_radial ? 3 : 2);
  shading.PutName(N::ColorSpace, N::DeviceRGB);
  SDF::Obj& extend = *shading.PutArray(N::Extend);
  // The outer colours go on beyond both ends of the gradient.
  extend.PushBackBool(true);
  extend.PushBackBool(true);
  // The layout counts y downwards and the page upwards, so distances down are subtracted.
  const double x = pen.x + ToPoints(gradient.start.x), y = pen.y - ToPoints(gradient.start.y);
  const double along = ToPoints(gradient.direction.x), down = ToPoints(gradient.direction.y);
  SDF::Obj& places = *shading.PutArray(N::Coords);
  // For a radial gradient the direction holds two radii about one centre: x that of the inner end,
  // where the stops begin, and y that of the outer.
  if (is_radial)
    for (const double number : {x, y, along, x, y, down}) places.PushBackNumber(number);
  else
    for (const double number : {x, y, x + along, y - down}) places.PushBackNumber(number);
  PutFunction(shading, gradient, shows);
  return PatternColor(&pattern);
}

bool IsTransparent(const Gradient& gradient) {
  return std::ranges::any_of(gradient.stops, [](const Gradient::Stop& stop) { return stop.color >> 24 != 0xFF; });
}

SoftMask MakeGradientSoftMask(SDF::Document& doc, const Gradient* fill, const Gradient* stroke, Point pen,
                              const ElementBuilderImpl& path) {
  // A copy, so that the caller's element keeps its own colours. The line settings are taken along
  // because the mask has to cover the same stroke.
  ElementBuilderImpl copy;
  copy.Prepare();
  copy.SetPathTypes(path.GetPathTypes());
  copy.SetPathPoints(path.GetPathPoints());
  GState& state = copy.State();
  state.SetLineWidth(path.State().GetLineWidth());
  state.SetLineCap(path.State().GetLineCap());
  state.SetLineJoin(path.State().GetLineJoin());
  state.SetMiterLimit(path.State().GetMiterLimit());
  const auto pattern = [&](const Gradient& gradient) {
    return MakeGradientPattern(doc, gradient, pen, {}, GradientShows::opacity);
  };
  // White is full opacity in the mask, so a side without a gradient is painted with grey level 1
  // and stays as it is.
  state.SetFillColorSpace(fill ? ColorSpace::CreatePattern() : ColorSpace::CreateDeviceGray());
  fill ? state.SetFillColor(pattern(*fill)) : state.SetFillColor(ColorPt(1));
  state.SetStrokeColorSpace(stroke ? ColorSpace::CreatePattern() : ColorSpace::CreateDeviceGray());
  stroke ? state.SetStrokeColor(pattern(*stroke)) : state.SetStrokeColor(ColorPt(1));
  copy.PaintPath(true, path.IsStroked(), path.IsWindingFill());

  ElementWriter writer;
  writer.Begin(doc);
  writer.WritePlacedElement(copy);
  SDF::Obj& form = *writer.End();
  // Outside this box the mask counts as black, which hides what is drawn there.
  Rect box;
  copy.GetBBox(box);
  form.PutName(N::Type, N::XObject);
  form.PutName(N::Subtype, N::Form);
  form.PutRect(N::BBox, box);
  // Brightness is measured on the result of a transparency group, and its colour space is that of
  // the patterns.
  SDF::Obj& group = *form.PutDict(N::Group);
  group.PutName(N::CS, N::DeviceRGB);
  group.PutName(N::S, N::Transparency);
  SDF::Obj& mask = *doc.CreateIndirectDict();
  mask.PutName(N::Type, "Mask");
  mask.PutName(N::S, "Luminosity");
  mask.Put("G", &form);
  return SoftMask(&mask);
}

}  // namespace qox::PDF
