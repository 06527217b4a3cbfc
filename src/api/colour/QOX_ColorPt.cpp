/*
 * Builds, copies, compares and edits colour points that C callers keep in their own storage or on
 * the heap. Their own storage starts with QOX_ColorPtInit and ends with QOX_ColorPtDestroy, while
 * a point from QOX_ColorPtCreate ends with QOX_ColorPtDestroy2, which also frees its memory.
 */
#include "lumosa/QOX_ColorPt.h"

#include "api/colour/Colour.h"
#include "api/frame/Frame.h"

using namespace qox;
using namespace qox::api;
using PDF::ColorPt;

namespace {

void CheckIndex(const ColorPt& point, int32_t index) {
  // The limit is the point's current colorant count: with 3, indexes 0 to 2 pass and 3 fails, so
  // raise the count with QOX_ColorPtSetColorantNum before writing further.
  QOX_REQUIRE(index >= 0 && index < point.GetColorantNum(), "The colour has no component %d", index);
}

}  // namespace

QOX_Exception QOX_ColorPtCreate(QOX_ColorPt** result) {
  return Guard([&] { *result = reinterpret_cast<QOX_ColorPt*>(new ColorPt); });
}
QOX_Exception QOX_ColorPtInit(double x, double y, double z, double w, QOX_ColorPt* result) {
  // Placement new builds the point without looking at what the memory held, so this is for raw
  // storage; a living point is changed with QOX_ColorPtSet or QOX_ColorPtAssign.
  return Guard([&] { new (&Value(result)) ColorPt(x, y, z, w); });
}
QOX_Exception QOX_ColorPtAssign(QOX_ColorPt* left, const QOX_ColorPt* right) {
  return Guard([&] { Value(left) = Value(right); });
}
QOX_Exception QOX_ColorPtCompare(const QOX_ColorPt* a, const QOX_ColorPt* b, bool* result) {
  return Guard([&] { *result = Value(a).Compare(Value(b), ColorPt::ExactlyEqual); });
}
QOX_Exception QOX_ColorPtDestroy(QOX_ColorPt* point) {
  return Guard([&] { Value(point).Release(); });
}
QOX_Exception QOX_ColorPtDestroy2(QOX_ColorPt* point) {
  return Guard([&] { delete reinterpret_cast<ColorPt*>(point); });
}

QOX_Exception QOX_ColorPtSet(QOX_ColorPt* point, double x, double y, double z, double w) {
  return Guard([&] { Value(point).Set(x, y, z, w); });
}
QOX_Exception QOX_ColorPtSetByIndex(QOX_ColorPt* point, int32_t index, double value) {
  return Guard([&] {
    CheckIndex(Value(point), index);
    Value(point).Set(index, value);
  });
}
QOX_Exception QOX_ColorPtGet(const QOX_ColorPt* point, int32_t index, double* result) {
  return Guard([&] {
    CheckIndex(Value(point), index);
    *result = Value(point).Get(index);
  });
}
QOX_Exception QOX_ColorPtSetColorantNum(QOX_ColorPt* point, int32_t count) {
  return Guard([&] { Value(point).SetColorantNum(count); });
}
