/*
 * Gives Java access to ink annotations: their paths and points, erasing, highlight intent,
 * smoothing, blend mode and a helper that turns points into a smooth curve. Some methods go
 * through Call to QOX functions; ErasePaths, ErasePoints, smoothing and blend mode instead reach
 * the C++ classes directly, inside Enter. Points cross as separate doubles, so Java reads x and y
 * in two calls. The curve helper touches no annotation.
 */
#include "annots/marks/Ink.h"
#include "annots/marks/InkEraser.h"
#include "com_kavello_pdf_annots_Ink.h"
#include "jni/annots/Points.h"
#include "jni/frame/Call.h"

using namespace qox;
using namespace qox::java;

// Wraps the handle in a PDF::Ink by treating it as an SDF::Obj pointer with no check, so the
// caller must pass a real annotation object.
static PDF::Ink Of(jlong annot) { return PDF::Ink(reinterpret_cast<SDF::Obj*>(annot)); }

NATIVE(jlong, pdf_annots_Ink_Create, jlong doc, jlong position) { return Call<QOX_InkAnnotCreate>(env, doc, position); }
NATIVE(jint, pdf_annots_Ink_GetPathCount, jlong annot) { return Call<QOX_InkAnnotGetPathCount>(env, annot); }
NATIVE(jint, pdf_annots_Ink_GetPointCount, jlong annot, jint path) {
  return Call<QOX_InkAnnotGetPointCount>(env, annot, path);
}
NATIVE(void, pdf_annots_Ink_SetPoint, jlong annot, jint path, jint index, jdouble x, jdouble y) {
  const QOX_Point point = {x, y};
  // The address of point is passed as a jlong, so point must stay alive until Call returns.
  Call<QOX_InkAnnotSetPoint>(env, annot, path, index, reinterpret_cast<jlong>(&point));
}
NATIVE(jboolean, pdf_annots_Ink_Erase, jlong annot, jdouble x1, jdouble y1, jdouble x2, jdouble y2, jdouble width) {
  const QOX_Point from = {x1, y1}, to = {x2, y2};
  return Call<QOX_InkAnnotErase>(env, annot, reinterpret_cast<jlong>(&from), reinterpret_cast<jlong>(&to), width);
}
NATIVE(jboolean, pdf_annots_Ink_GetHighlightIntent, jlong annot) {
  return Call<QOX_InkAnnotGetHighlightIntent>(env, annot);
}
NATIVE(void, pdf_annots_Ink_SetHighlightIntent, jlong annot, jboolean value) {
  Call<QOX_InkAnnotSetHighlightIntent>(env, annot, value);
}
NATIVE(jdouble, pdf_annots_Ink_GetPointx, jlong annot, jint path, jint index) {
  return PointOf<QOX_InkAnnotGetPoint>(env, annot, path, index).x;
}
NATIVE(jdouble, pdf_annots_Ink_GetPointy, jlong annot, jint path, jint index) {
  return PointOf<QOX_InkAnnotGetPoint>(env, annot, path, index).y;
}
NATIVE(jboolean, pdf_annots_Ink_ErasePaths, jlong annot, jdouble x1, jdouble y1, jdouble x2, jdouble y2,
       jdouble width) {
  return Enter(env, [&] { return static_cast<jboolean>(Of(annot).ErasePaths({x1, y1}, {x2, y2}, width)); });
}
NATIVE(jboolean, pdf_annots_Ink_ErasePoints, jlong strokes, jlong, jdouble x1, jdouble y1, jdouble x2, jdouble y2,
       jdouble width) {
  return Enter(env, [&] {
    auto* list = reinterpret_cast<SDF::Obj*>(strokes);
    // The first handle is the stroke array itself, not an annotation. A null handle or an object
    // that isn't an array yields false, because && stops before the pointer is dereferenced for
    // EraseInk.
    return static_cast<jboolean>(list && list->IsArray() && PDF::EraseInk(*list, nullptr, {x1, y1}, {x2, y2}, width));
  });
}
NATIVE(jboolean, pdf_annots_Ink_GetSmoothing, jlong annot) {
  return Enter(env, [&] { return static_cast<jboolean>(Of(annot).GetSmoothing()); });
}
NATIVE(void, pdf_annots_Ink_SetSmoothing, jlong annot, jboolean smoothing) {
  Enter(env, [&] { Of(annot).SetSmoothing(smoothing); });
}
NATIVE(jint, pdf_annots_Ink_GetBlendMode, jlong annot) {
  return Enter(env, [&] { return static_cast<jint>(Of(annot).GetBlendMode()); });
}
NATIVE(void, pdf_annots_Ink_SetBlendMode, jlong annot, jint mode) {
  Enter(env, [&] { Of(annot).SetBlendMode(static_cast<PDF::BlendMode>(mode)); });
}
NATIVE(jdoubleArray, pdf_annots_Ink_GetBezierControlPoints, jdoubleArray points) {
  return Enter(env, [&]() -> jdoubleArray {
    const Elements<jdoubleArray> given(env, points);
    // Empty input gives Java a null array, not an empty one, and no builder is created.
    if (!given.size) return nullptr;
    const jlong curve = Call<QOX_CubicCurveBuilderCreate>(env);
    // The values are x, y pairs and i stands on the y. Five values give the pairs (0, 1) and (2,
    // 3); the loop then stops at i = 5, so an odd last value is dropped.
    for (jsize i = 1; i < given.size; i += 2)
      Call<QOX_CubicCurveBuilderAddSourcePoint>(env, curve, given.data[i - 1], given.data[i]);
    std::vector<double> smooth;
    const jint count = Call<QOX_CubicCurveBuilderNumCubicPoints>(env, curve);
    // Flattens the result the same way as the input: 4 cubic points become 8 doubles.
    for (jint i = 0; i < count; ++i) {
      smooth.push_back(Call<QOX_CubicCurveBuilderGetCubicXCoord>(env, curve, i));
      smooth.push_back(Call<QOX_CubicCurveBuilderGetCubicYCoord>(env, curve, i));
    }
    // Destroy takes the address of the handle, not the handle itself. It has to follow the loop,
    // which still reads coordinates from the builder.
    Call<QOX_CubicCurveBuilderDestroy>(env, reinterpret_cast<jlong>(&curve));
    return NewArray(env, smooth);
  });
}
