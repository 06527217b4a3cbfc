/*
 * Turns points added one by one into a smoothed cubic curve, read back by count and index. A
 * builder is a reference-counted object whose single reference is held by the C handle from create
 * to destroy.
 */
#include "lumosa/QOX_CubicCurveBuilder.h"

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "graphics/vector/MidpointCubicSmoother.h"

using namespace qox;
using namespace qox::api;

namespace {

MidpointCubicSmoother& Builder(QOX_CubicCurveBuilder handle) { return Unwrap<MidpointCubicSmoother>(handle); }

// An index past the end gives a default Point and no error, so callers must keep below
// QOX_CubicCurveBuilderNumCubicPoints themselves.
Point CubicPoint(QOX_CubicCurveBuilder builder, uint32_t index) {
  const std::vector<Point>& curve = Builder(builder).GetCurve();
  return index < curve.size() ? curve[index] : Point();
}

}  // namespace

QOX_Exception QOX_CubicCurveBuilderCreate(QOX_CubicCurveBuilder* result) {
  // release() gives the reference up to the handle; otherwise the builder would be gone when this
  // statement ends.
  return Guard([&] { *result = reinterpret_cast<QOX_CubicCurveBuilder>(MakeRef<MidpointCubicSmoother>().release()); });
}
QOX_Exception QOX_CubicCurveBuilderDestroy(QOX_CubicCurveBuilder* builder) {
  return Guard([&] {
    auto* const held = reinterpret_cast<MidpointCubicSmoother*>(Unwrap<QOX_CubicCurveBuilder>(builder));
    // Adopt takes the handle's reference back without adding one, so reset() drops it. The
    // caller's variable keeps its old value and must not be used again.
    RefPtr<MidpointCubicSmoother>::Adopt(held).reset();
  });
}

QOX_Exception QOX_CubicCurveBuilderAddSourcePoint(QOX_CubicCurveBuilder builder, double x, double y) {
  return Guard([&] { Builder(builder).AddPoint({x, y}); });
}
QOX_Exception QOX_CubicCurveBuilderNumSourcePoints(QOX_CubicCurveBuilder builder, uint32_t* result) {
  return Guard([&] { *result = static_cast<uint32_t>(Builder(builder).GetPoints().size()); });
}
QOX_Exception QOX_CubicCurveBuilderNumCubicPoints(QOX_CubicCurveBuilder builder, uint32_t* result) {
  return Guard([&] { *result = static_cast<uint32_t>(Builder(builder).GetCurve().size()); });
}
QOX_Exception QOX_CubicCurveBuilderGetCubicXCoord(QOX_CubicCurveBuilder builder, uint32_t index, double* result) {
  return Guard([&] { *result = CubicPoint(builder, index).x; });
}
QOX_Exception QOX_CubicCurveBuilderGetCubicYCoord(QOX_CubicCurveBuilder builder, uint32_t index, double* result) {
  return Guard([&] { *result = CubicPoint(builder, index).y; });
}
