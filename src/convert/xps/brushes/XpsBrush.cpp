/*
 * Turns a brush from the markup into something a shape can be painted with, or into a mask.
 * MakePaint multiplies the brush's opacity into a copy of the place and then picks a maker by the
 * element's name, so gradients, images and visuals receive an opacity that already includes it.
 * MakeMask goes the same way for brushes other than gradients, and draws a form only when a single
 * number can't say how opaque the brush is.
 */
#include "convert/xps/brushes/XpsBrush.h"

#include "convert/xps/brushes/GradientPaint.h"
#include "convert/xps/brushes/TilePaint.h"
#include "convert/xps/package/XpsValues.h"
#include "convert/xps/paths/XpsShape.h"
#include "io/schema/office/xps.h"
#include "sdf/doc/Document.h"

namespace qox::XPS {
namespace {

namespace xps = XML::xps;

double GetOpacity(const XML::Node& brush) {
  return std::clamp(ReadNumber(brush.Get(xps::SolidBrush::Opacity), 1), 0., 1.);
}

XpsPaint MakeColorPaint(StringRef color, StringRef part, double opacity, XpsRun& run) {
  XpsPaint paint{.color = run.colors.Read(color, part, true)};
  // Both opacities count: #80FF0000 in a place of opacity 0.5 gives 128/255 * 0.5, about 0.25.
  paint.opacity = opacity * paint.color.opacity;
  return paint;
}

bool IsGradient(const XML::Node& brush) {
  return brush.GetName() == xps::el::LinearGradientBrush || brush.GetName() == xps::el::RadialGradientBrush;
}

}  // namespace

Matrix2D GetBrushMatrix(const XpsProperty& brush, const XpsPlace& place) {
  // The brush's own transform applies first, then the matrix of the place.
  return place.matrix * GetTransform(*brush.element, xps::SolidBrush::Transform,
                                     {xps::el::ImageBrush_Transform, xps::el::VisualBrush_Transform,
                                      xps::el::LinearGradientBrush_Transform, xps::el::RadialGradientBrush_Transform},
                                     *brush.home);
}

// The address of the element tells brushes apart, so a key has a meaning only as long as its
// markup is in memory.
std::string GetBrushKey(const XpsProperty& brush, const char* kind, const Matrix2D& matrix, const XpsPlace& place) {
  std::string key = std::to_string(reinterpret_cast<uintptr_t>(brush.element)) + kind;
  AppendMatrix(key, matrix, 8);
  return key + GetRectPath(place.out.GetArea(), 3);
}

XpsPaint MakePaint(const XpsProperty& brush, const XpsPlace& place, XpsRun& run) {
  // This goes first because a brush that isn't there may have no home, which the next step reads.
  if (!brush) return {.opacity = 0};
  if (!brush.element) return MakeColorPaint(brush.text, brush.home->GetPart(), place.opacity, run);
  const XML::Node& element = *brush.element;
  XpsPlace inner = place;
  inner.opacity *= GetOpacity(element);
  if (element.GetName() == xps::el::SolidColorBrush) {
    const auto color = element.Get(xps::SolidBrush::Color);
    QOX_REQUIRE(color, "SolidColorBrush: Color is not specified");
    return MakeColorPaint(*color, brush.home->GetPart(), inner.opacity, run);
  }
  if (IsGradient(element)) return MakeGradientPaint(brush, inner, run);
  const bool is_image = element.GetName() == xps::el::ImageBrush;
  QOX_REQUIRE(is_image || element.GetName() == xps::el::VisualBrush, "A brush is of an unknown kind");
  return is_image ? MakeImagePaint(brush, inner, run) : MakeVisualPaint(brush, inner, run);
}

SDF::Obj& MakeMaskObject(XpsOutput& form, bool counts_light) {
  SDF::Document& doc = form.GetDoc();
  SDF::Obj& group = form.FinishForm();
  // A luminosity mask is computed in the colour space of its group, so the group has to name one;
  // an alpha mask needs none.
  if (counts_light) group.FindObj(SDF::N::Group)->PutName(SDF::N::CS, SDF::N::DeviceGray);
  SDF::Obj& mask = *doc.CreateIndirectDict();
  mask.PutName(SDF::N::Type, SDF::N::Mask);
  mask.PutName(SDF::N::S, counts_light ? SDF::N::Luminosity : SDF::N::Alpha);
  mask.Put("G", &group);
  return mask;
}

XpsMask MakeMask(const XpsProperty& brush, const XpsPlace& place, XpsRun& run) {
  if (!brush) return {};
  XpsPlace inner = place;
  inner.opacity = 1;
  if (brush.element && IsGradient(*brush.element)) {
    // Gradients don't pass through MakePaint here, so their opacity is read by hand.
    inner.opacity = GetOpacity(*brush.element);
    return {.mask = MakeGradientMask(brush, inner, run)};
  }
  const XpsPaint paint = MakePaint(brush, inner, run);
  // One colour masks evenly, and its hue doesn't matter: #40000000 gives 64/255, about 0.25.
  if (!paint.pattern && !paint.picture) return {.opacity = paint.opacity};
  const auto form = place.out.MakeInner();
  PaintShape(*form, GetRectShape(place.out.GetArea(), place.out.GetDecimals()), paint);
  return {.mask = &MakeMaskObject(*form, false)};
}

}  // namespace qox::XPS
