#include "lumosa/QOX_PatternColor.h"

#include "api/colour/Colour.h"
#include "api/content/Content.h"
#include "api/frame/Frame.h"
#include "api/frame/SameValues.h"
#include "api/values/RectHandle.h"

using namespace qox;
using namespace qox::api;
using PDF::PatternColor;

static_assert(SameValues({QOX_UncoloredTilingPattern, QOX_ColoredTilingPattern, QOX_ShadingPattern, QOX_NullPattern},
                         {PatternColor::e_uncolored_tiling_pattern, PatternColor::e_colored_tiling_pattern,
                          PatternColor::e_shading, PatternColor::e_null}));

QOX_Exception QOX_PatternColorCreate(QOX_Obj pattern, QOX_PatternColor* result) {
  return Guard([&] { *result = NewHandle(PatternColor(ObjectOf(pattern))); });
}
QOX_Exception QOX_PatternColorAssign(QOX_PatternColor left, QOX_PatternColor right) {
  return Guard([&] { Value(left) = Value(right); });
}
QOX_Exception QOX_PatternColorDestroy(QOX_PatternColor pattern) {
  return Guard([&] { Take<PatternColor>(pattern); });
}
QOX_Exception QOX_PatternColorGetTypeFromObj(QOX_Obj pattern, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(PatternColor::GetTypeFromObj(ObjectOf(pattern))); });
}
QOX_Exception QOX_PatternColorGetType(QOX_PatternColor pattern, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(Value(pattern).GetType()); });
}
QOX_Exception QOX_PatternColorGetSDFObj(QOX_PatternColor pattern, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Value(pattern).GetSDFObj()); });
}
QOX_Exception QOX_PatternColorGetMatrix(QOX_PatternColor pattern, QOX_Matrix2D* result) {
  return Guard([&] { *result = FromMatrix(Value(pattern).GetMatrix()); });
}
QOX_Exception QOX_PatternColorGetShading(QOX_PatternColor pattern, QOX_Shading* result) {
  return Guard([&] { *result = NewHandle(Value(pattern).GetShading()); });
}
QOX_Exception QOX_PatternColorGetBBox(QOX_PatternColor pattern, QOX_Rect* result) {
  return Guard([&] { Value(result) = Value(pattern).GetBBox(); });
}
QOX_Exception QOX_PatternColorGetXStep(QOX_PatternColor pattern, double* result) {
  return Guard([&] { *result = Value(pattern).GetXStep(); });
}
QOX_Exception QOX_PatternColorGetYStep(QOX_PatternColor pattern, double* result) {
  return Guard([&] { *result = Value(pattern).GetYStep(); });
}
QOX_Exception QOX_PatternColorGetTilingType(QOX_PatternColor pattern, int32_t* result) {
  return Guard([&] { *result = Value(pattern).GetTilingType(); });
}
