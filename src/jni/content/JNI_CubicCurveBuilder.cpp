/*
 * Feeds source points from Java to a native curve builder and reads back the cubic points, whose x
 * and y come from separate calls with the same index.
 */
#include "com_kavello_pdf_CubicCurveBuilder.h"
#include "jni/frame/Call.h"

using namespace qox::java;

// Passes the address of the handle where the other methods pass the handle itself. It is the
// address of this call's own parameter, so the number that Java holds does not change.
NATIVE(void, pdf_CubicCurveBuilder_Destroy, jlong builder) {
  Call<QOX_CubicCurveBuilderDestroy>(env, reinterpret_cast<jlong>(&builder));
}
NATIVE(void, pdf_CubicCurveBuilder_AddSourcePoint, jlong builder, jdouble x, jdouble y) {
  Call<QOX_CubicCurveBuilderAddSourcePoint>(env, builder, x, y);
}
NATIVE(jint, pdf_CubicCurveBuilder_NumSourcePoints, jlong builder) {
  return Call<QOX_CubicCurveBuilderNumSourcePoints>(env, builder);
}
NATIVE(jint, pdf_CubicCurveBuilder_NumCubicPoints, jlong builder) {
  return Call<QOX_CubicCurveBuilderNumCubicPoints>(env, builder);
}
NATIVE(jdouble, pdf_CubicCurveBuilder_GetCubicXCoord, jlong builder, jint index) {
  return Call<QOX_CubicCurveBuilderGetCubicXCoord>(env, builder, index);
}
NATIVE(jdouble, pdf_CubicCurveBuilder_GetCubicYCoord, jlong builder, jint index) {
  return Call<QOX_CubicCurveBuilderGetCubicYCoord>(env, builder, index);
}
NATIVE(jlong, pdf_CubicCurveBuilder_CubicCurveBuilderCreate) { return Call<QOX_CubicCurveBuilderCreate>(env); }
