#include "lumosa/QOX_GState.h"

#include <algorithm>

#include "api/colour/Colour.h"
#include "api/content/Content.h"
#include "api/fonts/Fonts.h"
#include "api/frame/Frame.h"
#include "api/frame/SameValues.h"

using namespace qox;
using namespace qox::api;

static_assert(SameValues({QOX_GStateHalftone}, {PDF::GState::e_halftone}));
static_assert(SameValues({QOX_BlendColor}, {PDF::BlendMode::color}));
static_assert(SameValues(
    {QOX_AbsoluteColorimetric, QOX_RelativeColorimetric, QOX_SaturationIntent, QOX_PerceptualIntent, QOX_UnknownIntent},
    {PDF::RenderingIntent::absolute_colorimetric, PDF::RenderingIntent::relative_colorimetric,
     PDF::RenderingIntent::saturation, PDF::RenderingIntent::perceptual, PDF::RenderingIntent::unknown}));

// Place

QOX_Exception QOX_GStateGetTransform(QOX_GState state, QOX_Matrix2D* result) {
  return Guard([&] { *result = FromMatrix(Value(state).GetTransform()); });
}
QOX_Exception QOX_GStateSetTransformMatrix(QOX_GState state, const QOX_Matrix2D* transform) {
  return Guard([&] { Value(state).SetTransform(Value(transform)); });
}
QOX_Exception QOX_GStateSetTransform(QOX_GState state, double a, double b, double c, double d, double h, double v) {
  return Guard([&] { Value(state).SetTransform({a, b, c, d, h, v}); });
}
QOX_Exception QOX_GStateConcatMatrix(QOX_GState state, const QOX_Matrix2D* matrix) {
  return Guard([&] { Value(state).Concat(Value(matrix)); });
}
QOX_Exception QOX_GStateConcat(QOX_GState state, double a, double b, double c, double d, double h, double v) {
  return Guard([&] { Value(state).Concat({a, b, c, d, h, v}); });
}

// Colours

QOX_Exception QOX_GStateGetStrokeColorSpace(QOX_GState state, QOX_ColorSpace* result) {
  return Guard([&] { *result = NewHandle(Value(state).GetStrokeColorSpace()); });
}
QOX_Exception QOX_GStateGetFillColorSpace(QOX_GState state, QOX_ColorSpace* result) {
  return Guard([&] { *result = NewHandle(Value(state).GetFillColorSpace()); });
}
QOX_Exception QOX_GStateGetStrokeColor(QOX_GState state, QOX_ColorPt* result) {
  return Guard([&] { Value(result) = Value(state).GetStrokeColor(); });
}
QOX_Exception QOX_GStateGetFillColor(QOX_GState state, QOX_ColorPt* result) {
  return Guard([&] { Value(result) = Value(state).GetFillColor(); });
}
QOX_Exception QOX_GStateGetStrokePattern(QOX_GState state, QOX_PatternColor* result) {
  return Guard([&] { *result = NewHandle(Value(state).GetStrokePattern()); });
}
QOX_Exception QOX_GStateGetFillPattern(QOX_GState state, QOX_PatternColor* result) {
  return Guard([&] { *result = NewHandle(Value(state).GetFillPattern()); });
}
QOX_Exception QOX_GStateSetStrokeColorSpace(QOX_GState state, QOX_ColorSpace space) {
  return Guard([&] { Value(state).SetStrokeColorSpace(Unwrap<PDF::ColorSpace>(space)); });
}
QOX_Exception QOX_GStateSetFillColorSpace(QOX_GState state, QOX_ColorSpace space) {
  return Guard([&] { Value(state).SetFillColorSpace(Unwrap<PDF::ColorSpace>(space)); });
}
QOX_Exception QOX_GStateSetStrokeColorWithColorPt(QOX_GState state, const QOX_ColorPt* color) {
  return Guard([&] { Value(state).SetStrokeColor(Value(color)); });
}
QOX_Exception QOX_GStateSetFillColorWithColorPt(QOX_GState state, const QOX_ColorPt* color) {
  return Guard([&] { Value(state).SetFillColor(Value(color)); });
}
QOX_Exception QOX_GStateSetStrokeColorWithPattern(QOX_GState state, QOX_PatternColor pattern) {
  return Guard([&] { Value(state).SetStrokeColor(Value(pattern)); });
}
QOX_Exception QOX_GStateSetFillColorWithPattern(QOX_GState state, QOX_PatternColor pattern) {
  return Guard([&] { Value(state).SetFillColor(Value(pattern)); });
}
QOX_Exception QOX_GStateSetStrokeColor(QOX_GState state, QOX_PatternColor pattern, const QOX_ColorPt* color) {
  return Guard([&] { Value(state).SetStrokeColor(Value(pattern), Value(color)); });
}
QOX_Exception QOX_GStateSetFillColor(QOX_GState state, QOX_PatternColor pattern, const QOX_ColorPt* color) {
  return Guard([&] { Value(state).SetFillColor(Value(pattern), Value(color)); });
}

// Lines

QOX_Exception QOX_GStateGetLineWidth(QOX_GState state, double* result) {
  return Guard([&] { *result = Value(state).GetLineWidth(); });
}
QOX_Exception QOX_GStateGetLineCap(QOX_GState state, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(Value(state).GetLineCap()); });
}
QOX_Exception QOX_GStateGetLineJoin(QOX_GState state, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(Value(state).GetLineJoin()); });
}
QOX_Exception QOX_GStateGetMiterLimit(QOX_GState state, double* result) {
  return Guard([&] { *result = Value(state).GetMiterLimit(); });
}
QOX_Exception QOX_GStateGetDashes(QOX_GState state, double* dashes, int32_t* count) {
  return Guard([&] {
    const auto values = Value(state).GetDashes();
    if (dashes) std::ranges::copy(values, dashes);
    *count = static_cast<int32_t>(values.size());
  });
}
QOX_Exception QOX_GStateGetPhase(QOX_GState state, double* result) {
  return Guard([&] { *result = Value(state).GetPhase(); });
}
QOX_Exception QOX_GStateSetLineWidth(QOX_GState state, double width) {
  return Guard([&] { Value(state).SetLineWidth(width); });
}
QOX_Exception QOX_GStateSetLineCap(QOX_GState state, int32_t cap) {
  return Guard([&] { Value(state).SetLineCap(cap); });
}
QOX_Exception QOX_GStateSetLineJoin(QOX_GState state, int32_t join) {
  return Guard([&] { Value(state).SetLineJoin(join); });
}
QOX_Exception QOX_GStateSetMiterLimit(QOX_GState state, double limit) {
  return Guard([&] { Value(state).SetMiterLimit(limit); });
}
QOX_Exception QOX_GStateSetDashPattern(QOX_GState state, const double* dashes, int32_t count, double phase) {
  return Guard([&] { Value(state).SetDashPattern(Values(dashes, count), phase); });
}

// Text

QOX_Exception QOX_GStateGetFont(QOX_GState state, QOX_Font* result) {
  return Guard([&] { *result = NewHandle(Value(state).GetFont()); });
}
QOX_Exception QOX_GStateGetFontSize(QOX_GState state, double* result) {
  return Guard([&] { *result = Value(state).GetFontSize(); });
}
QOX_Exception QOX_GStateGetCharSpacing(QOX_GState state, double* result) {
  return Guard([&] { *result = Value(state).GetCharSpacing(); });
}
QOX_Exception QOX_GStateGetWordSpacing(QOX_GState state, double* result) {
  return Guard([&] { *result = Value(state).GetWordSpacing(); });
}
QOX_Exception QOX_GStateGetHorizontalScale(QOX_GState state, double* result) {
  return Guard([&] { *result = Value(state).GetHorizontalScale(); });
}
QOX_Exception QOX_GStateGetLeading(QOX_GState state, double* result) {
  return Guard([&] { *result = Value(state).GetLeading(); });
}
QOX_Exception QOX_GStateGetTextRenderMode(QOX_GState state, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(Value(state).GetTextRenderMode()); });
}
QOX_Exception QOX_GStateGetTextRise(QOX_GState state, double* result) {
  return Guard([&] { *result = Value(state).GetTextRise(); });
}
QOX_Exception QOX_GStateIsTextKnockout(QOX_GState state, bool* result) {
  return Guard([&] { *result = Value(state).IsTextKnockout(); });
}
QOX_Exception QOX_GStateSetFont(QOX_GState state, QOX_Font font, double size) {
  return Guard([&] { Value(state).SetFont(Unwrap<PDF::Font>(font), size); });
}
QOX_Exception QOX_GStateSetCharSpacing(QOX_GState state, double spacing) {
  return Guard([&] { Value(state).SetCharSpacing(spacing); });
}
QOX_Exception QOX_GStateSetWordSpacing(QOX_GState state, double spacing) {
  return Guard([&] { Value(state).SetWordSpacing(spacing); });
}
QOX_Exception QOX_GStateSetHorizontalScale(QOX_GState state, double percent) {
  return Guard([&] { Value(state).SetHorizontalScale(percent); });
}
QOX_Exception QOX_GStateSetLeading(QOX_GState state, double leading) {
  return Guard([&] { Value(state).SetLeading(leading); });
}
QOX_Exception QOX_GStateSetTextRenderMode(QOX_GState state, int32_t mode) {
  return Guard([&] { Value(state).SetTextRenderMode(mode); });
}
QOX_Exception QOX_GStateSetTextRise(QOX_GState state, double rise) {
  return Guard([&] { Value(state).SetTextRise(rise); });
}
QOX_Exception QOX_GStateSetTextKnockout(QOX_GState state, bool knockout) {
  return Guard([&] { Value(state).SetTextKnockout(knockout); });
}

// Transparency

QOX_Exception QOX_GStateGetBlendMode(QOX_GState state, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(Value(state).GetBlendMode()); });
}
QOX_Exception QOX_GStateGetFillOpacity(QOX_GState state, double* result) {
  return Guard([&] { *result = Value(state).GetFillOpacity(); });
}
QOX_Exception QOX_GStateGetStrokeOpacity(QOX_GState state, double* result) {
  return Guard([&] { *result = Value(state).GetStrokeOpacity(); });
}
QOX_Exception QOX_GStateGetAISFlag(QOX_GState state, bool* result) {
  return Guard([&] { *result = Value(state).GetAISFlag(); });
}
QOX_Exception QOX_GStateGetSoftMask(QOX_GState state, QOX_Obj* result) {
  return Guard([&] {
    const PDF::SoftMask* const mask = Value(state).GetSoftMask();
    *result = Lend(mask ? mask->GetSDFObj() : nullptr);
  });
}
QOX_Exception QOX_GStateGetSoftMaskTransform(QOX_GState state, QOX_Matrix2D* result) {
  return Guard([&] { *result = FromMatrix(Value(state).GetSoftMaskTransform()); });
}
QOX_Exception QOX_GStateSetBlendMode(QOX_GState state, int32_t mode) {
  return Guard([&] { Value(state).SetBlendMode(static_cast<PDF::BlendMode>(mode)); });
}
QOX_Exception QOX_GStateSetFillOpacity(QOX_GState state, double opacity) {
  return Guard([&] { Value(state).SetFillOpacity(opacity); });
}
QOX_Exception QOX_GStateSetStrokeOpacity(QOX_GState state, double opacity) {
  return Guard([&] { Value(state).SetStrokeOpacity(opacity); });
}
QOX_Exception QOX_GStateSetAISFlag(QOX_GState state, bool alpha_is_shape) {
  return Guard([&] { Value(state).SetAISFlag(alpha_is_shape); });
}
QOX_Exception QOX_GStateSetSoftMask(QOX_GState state, QOX_Obj mask) {
  return Guard([&] {
    const PDF::SoftMask soft_mask(ObjectOf(mask));
    Value(state).SetSoftMask(&soft_mask);
  });
}

// Devices

QOX_Exception QOX_GStateGetRenderingIntent(QOX_GState state, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(Value(state).GetRenderingIntent()); });
}
QOX_Exception QOX_GStateGetRenderingIntentType(const char* name, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(PDF::GetRenderingIntentType(&Unwrap<const char>(name))); });
}
QOX_Exception QOX_GStateGetFlatness(QOX_GState state, double* result) {
  return Guard([&] { *result = Value(state).GetFlatness(); });
}
QOX_Exception QOX_GStateGetSmoothnessTolerance(QOX_GState state, double* result) {
  return Guard([&] { *result = Value(state).GetSmoothnessTolerance(); });
}
QOX_Exception QOX_GStateGetAutoStrokeAdjust(QOX_GState state, bool* result) {
  return Guard([&] { *result = Value(state).GetAutoStrokeAdjust(); });
}
QOX_Exception QOX_GStateGetStrokeOverprint(QOX_GState state, bool* result) {
  return Guard([&] { *result = Value(state).GetStrokeOverprint(); });
}
QOX_Exception QOX_GStateGetFillOverprint(QOX_GState state, bool* result) {
  return Guard([&] { *result = Value(state).GetFillOverprint(); });
}
QOX_Exception QOX_GStateGetOverprintMode(QOX_GState state, int32_t* result) {
  return Guard([&] { *result = Value(state).GetOverprintMode(); });
}
QOX_Exception QOX_GStateGetTransferFunct(QOX_GState state, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Value(state).GetTransferFunct()); });
}
QOX_Exception QOX_GStateGetBlackGenFunct(QOX_GState state, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Value(state).GetBlackGenFunct()); });
}
QOX_Exception QOX_GStateGetUCRFunct(QOX_GState state, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Value(state).GetUCRFunct()); });
}
QOX_Exception QOX_GStateGetHalftone(QOX_GState state, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Value(state).GetHalftone()); });
}
QOX_Exception QOX_GStateSetRenderingIntent(QOX_GState state, int32_t intent) {
  return Guard([&] { Value(state).SetRenderingIntent(static_cast<PDF::RenderingIntent>(intent)); });
}
QOX_Exception QOX_GStateSetFlatness(QOX_GState state, double flatness) {
  return Guard([&] { Value(state).SetFlatness(flatness); });
}
QOX_Exception QOX_GStateSetSmoothnessTolerance(QOX_GState state, double tolerance) {
  return Guard([&] { Value(state).SetSmoothnessTolerance(tolerance); });
}
QOX_Exception QOX_GStateSetAutoStrokeAdjust(QOX_GState state, bool adjust) {
  return Guard([&] { Value(state).SetAutoStrokeAdjust(adjust); });
}
QOX_Exception QOX_GStateSetStrokeOverprint(QOX_GState state, bool overprint) {
  return Guard([&] { Value(state).SetStrokeOverprint(overprint); });
}
QOX_Exception QOX_GStateSetFillOverprint(QOX_GState state, bool overprint) {
  return Guard([&] { Value(state).SetFillOverprint(overprint); });
}
QOX_Exception QOX_GStateSetOverprintMode(QOX_GState state, int32_t mode) {
  return Guard([&] { Value(state).SetOverprintMode(mode); });
}
QOX_Exception QOX_GStateSetTransferFunct(QOX_GState state, QOX_Obj function) {
  return Guard([&] { Value(state).SetTransferFunct(ObjectOf(function)); });
}
QOX_Exception QOX_GStateSetBlackGenFunct(QOX_GState state, QOX_Obj function) {
  return Guard([&] { Value(state).SetBlackGenFunct(ObjectOf(function)); });
}
QOX_Exception QOX_GStateSetUCRFunct(QOX_GState state, QOX_Obj function) {
  return Guard([&] { Value(state).SetUCRFunct(ObjectOf(function)); });
}
QOX_Exception QOX_GStateSetHalftone(QOX_GState state, QOX_Obj halftone) {
  return Guard([&] { Value(state).SetHalftone(ObjectOf(halftone)); });
}
