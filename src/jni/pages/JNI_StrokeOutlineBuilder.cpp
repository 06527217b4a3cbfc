/*
 * Lets Java collect the points of a stroke in a native builder and fetch the outline as a flat
 * array of doubles. Java holds the builder as a jlong from create to Destroy, and the methods in
 * between cast it back through Builder.
 */
#include "com_kavello_pdf_StrokeOutlineBuilder.h"
#include "graphics/vector/StrokeOutlineBuilder.h"
#include "jni/frame/Call.h"

using namespace qox;
using namespace qox::java;

namespace {

StrokeOutlineBuilder& Builder(jlong handle) { return *reinterpret_cast<StrokeOutlineBuilder*>(handle); }

// x and y by turns
jdoubleArray NewPoints(JNIEnv* env, const std::vector<Point>& points) {
  // NewPoints reads the vector's memory as plain doubles, so a Point must hold its two coordinates
  // and no padding: 3 points are then 6 doubles.
  static_assert(sizeof(Point) == 2 * sizeof(double));
  return NewArray(env, std::span(&points.data()->x, 2 * points.size()));
}

}  // namespace

NATIVE(jlong, pdf_StrokeOutlineBuilder_StrokeOutlineBuilderCreate, jdouble width) {
  return Enter(env, [&] { return reinterpret_cast<jlong>(new StrokeOutlineBuilder(width)); });
}
NATIVE(void, pdf_StrokeOutlineBuilder_Destroy, jlong builder) { delete &Builder(builder); }
NATIVE(void, pdf_StrokeOutlineBuilder_AddPoint, jlong builder, jdouble x, jdouble y, jdouble pressure) {
  Enter(env, [&] { Builder(builder).AddPoint({x, y}, pressure); });
}
NATIVE(jdoubleArray, pdf_StrokeOutlineBuilder_GetOutline, jlong builder) {
  return Enter(env, [&] { return NewPoints(env, Builder(builder).GetOutline()); });
}
// Java sends has_end_cap as an int, and just the value 1 counts as true: 0, 2 and -1 all mean no
// cap.
NATIVE(jdoubleArray, pdf_StrokeOutlineBuilder_GetLastSegmentOutline, jlong builder, jint segments, jint has_end_cap) {
  return Enter(env, [&] { return NewPoints(env, Builder(builder).GetLastSegmentOutline(segments, has_end_cap == 1)); });
}
