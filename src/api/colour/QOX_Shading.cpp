/*
 * Opens PDF shadings to C callers as heap handles, made from an object and freed by
 * QOX_ShadingDestroy. A dot on the shading works on the wrapper itself, as for its object, while
 * an arrow reaches the implementation that knows the kind. Which questions make sense depends on
 * that kind, so ask QOX_ShadingGetType first: axial, radial and function-based shadings have
 * getters of their own.
 */
#include "lumosa/QOX_Shading.h"

#include "api/colour/Colour.h"
#include "api/frame/Frame.h"
#include "api/frame/SameValues.h"
#include "api/values/Matrix.h"
#include "api/values/RectHandle.h"

using namespace qox;
using namespace qox::api;

// The two lists are matched by position, so a new kind must go into the same place in both. The
// type getters cast the enum straight to a number, which is why the values have to agree.
static_assert(SameValues({QOX_ShadingFunctionBased, QOX_ShadingAxial, QOX_ShadingRadial, QOX_ShadingFreeFormMesh,
                          QOX_ShadingLatticeFormMesh, QOX_ShadingCoonsMesh, QOX_ShadingTensorMesh, QOX_ShadingNull},
                         {PDF::ShadingKind::FunctionBased, PDF::ShadingKind::Axial, PDF::ShadingKind::Radial,
                          PDF::ShadingKind::FreeFormMesh, PDF::ShadingKind::LatticeFormMesh,
                          PDF::ShadingKind::CoonsMesh, PDF::ShadingKind::TensorMesh, PDF::ShadingKind::NoKind}));

namespace {

PDF::Shading& Shade(QOX_Shading handle) { return Unwrap<PDF::Shading>(handle); }

}  // namespace

QOX_Exception QOX_ShadingCreate(QOX_Obj object, QOX_Shading* result) {
  return Guard([&] { *result = NewHandle(PDF::Shading(ObjectOf(object))); });
}
QOX_Exception QOX_ShadingAssign(QOX_Shading left, QOX_Shading right) {
  return Guard([&] { Shade(left) = Shade(right); });
}
QOX_Exception QOX_ShadingDestroy(QOX_Shading shading) {
  return Guard([&] { Take<PDF::Shading>(shading); });
}
// Finds the kind from the object alone, so a caller can choose what to do before making a handle.
QOX_Exception QOX_ShadingGetTypeFromObj(QOX_Obj object, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(PDF::Shading::GetTypeFromObj(Unwrap<SDF::Obj>(object))); });
}
QOX_Exception QOX_ShadingGetType(QOX_Shading shading, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(Shade(shading)->GetType()); });
}
QOX_Exception QOX_ShadingGetSDFObj(QOX_Shading shading, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Shade(shading).GetSDFObj()); });
}
// The space is a new handle and must be destroyed apart from the shading.
QOX_Exception QOX_ShadingGetBaseColorSpace(QOX_Shading shading, QOX_ColorSpace* result) {
  return Guard([&] { *result = NewHandle(Shade(shading)->GetBaseColorSpace()); });
}
QOX_Exception QOX_ShadingHasBBox(QOX_Shading shading, bool* result) {
  return Guard([&] { *result = Shade(shading)->HasBBox(); });
}
// A bounding box is optional in a PDF shading, so ask QOX_ShadingHasBBox first; the same goes for
// the background and QOX_ShadingHasBackground.
QOX_Exception QOX_ShadingGetBBox(QOX_Shading shading, QOX_Rect* result) {
  return Guard([&] { Value(result) = Shade(shading)->GetBBox(); });
}
QOX_Exception QOX_ShadingHasBackground(QOX_Shading shading, bool* result) {
  return Guard([&] { *result = Shade(shading)->HasBackground(); });
}
QOX_Exception QOX_ShadingGetBackground(QOX_Shading shading, QOX_ColorPt* result) {
  return Guard([&] { Value(result) = Shade(shading)->GetBackground(); });
}
QOX_Exception QOX_ShadingGetAntialias(QOX_Shading shading, bool* result) {
  return Guard([&] { *result = Shade(shading)->GetAntialias(); });
}

// Start and end bound the parameter t of QOX_ShadingGetColor: from 0 to 1, a t of 0.5 is the
// colour halfway along.
QOX_Exception QOX_ShadingGetParamStart(QOX_Shading shading, double* result) {
  return Guard([&] { *result = Shade(shading)->GetParamStart(); });
}
QOX_Exception QOX_ShadingGetParamEnd(QOX_Shading shading, double* result) {
  return Guard([&] { *result = Shade(shading)->GetParamEnd(); });
}
// In PDF an extended end goes on painting with its end colour beyond the start or end of the
// gradient; each end has a flag of its own.
QOX_Exception QOX_ShadingIsExtendStart(QOX_Shading shading, bool* result) {
  return Guard([&] { *result = Shade(shading)->IsExtendStart(); });
}
QOX_Exception QOX_ShadingIsExtendEnd(QOX_Shading shading, bool* result) {
  return Guard([&] { *result = Shade(shading)->IsExtendEnd(); });
}
QOX_Exception QOX_ShadingGetColor(QOX_Shading shading, double t, QOX_ColorPt* result) {
  return Guard([&] { Shade(shading)->GetColor(t, Value(result)); });
}
QOX_Exception QOX_ShadingGetCoords(QOX_Shading shading, double* x0, double* y0, double* x1, double* y1) {
  return Guard([&] {
    // All coordinates are fetched before the first output is written, so a failure here leaves the
    // caller's four values alone.
    const auto coords = Shade(shading)->GetAxialCoords();
    *x0 = coords.x0;
    *y0 = coords.y0;
    *x1 = coords.x1;
    *y1 = coords.y1;
  });
}
QOX_Exception QOX_ShadingGetCoordsRadial(QOX_Shading shading, double* x0, double* y0, double* r0, double* x1,
                                         double* y1, double* r1) {
  return Guard([&] {
    // Two circles, each as centre and radius: x0, y0, r0 is where the parameter starts and x1, y1,
    // r1 where it ends.
    const auto coords = Shade(shading)->GetRadialCoords();
    *x0 = coords.x0;
    *y0 = coords.y0;
    *r0 = coords.r0;
    *x1 = coords.x1;
    *y1 = coords.y1;
    *r1 = coords.r1;
  });
}
// The order is that of a PDF domain, both x limits and then both y limits, not the corner by
// corner order of a rectangle.
QOX_Exception QOX_ShadingGetDomain(QOX_Shading shading, double* xmin, double* xmax, double* ymin, double* ymax) {
  return Guard([&] {
    const auto domain = Shade(shading)->GetDomain();
    *xmin = domain.xmin;
    *xmax = domain.xmax;
    *ymin = domain.ymin;
    *ymax = domain.ymax;
  });
}
QOX_Exception QOX_ShadingGetMatrix(QOX_Shading shading, QOX_Matrix2D* result) {
  return Guard([&] { *result = FromMatrix(Shade(shading)->GetMatrix()); });
}
// The form for function-based shadings, whose colour depends on a point in a two-dimensional
// domain and not on one parameter along a line.
QOX_Exception QOX_ShadingGetColorForFunction(QOX_Shading shading, double t1, double t2, QOX_ColorPt* result) {
  return Guard([&] { Shade(shading)->GetColor(t1, t2, Value(result)); });
}
