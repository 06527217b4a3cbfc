// Colours for Java, which has their components itself: a record lives only while a call needs it.
#include "com_kavello_pdf_ColorPt.h"
#include "jni/frame/Call.h"
#include "jni/values/NumberHash.h"

using namespace qox::java;
using qox::PDF::ColorPt;

namespace {

// The handle must be the address of a living ColorPt, as ColorPtCreate returns it, and never zero.
ColorPt& Of(jlong record) { return *reinterpret_cast<ColorPt*>(record); }

// Finds one component for both reading and writing, which is why it returns a reference. The index
// is checked against the number of colorants in use: with three of them, 0 to 2 pass and 3 is
// refused. Callers stay inside Enter, so that a refusal is handled there.
double& Component(jlong record, jint index) {
  QOX_REQUIRE(index >= 0 && index < Of(record).GetColorantNum(), "A colour has no component %d", index);
  return Of(record)[index];
}

}  // namespace

NATIVE(jlong, pdf_ColorPt_ColorPtCreate, jdouble x, jdouble y, jdouble z, jdouble w) {
  return reinterpret_cast<jlong>(new ColorPt(x, y, z, w));
}
NATIVE(void, pdf_ColorPt_Destroy, jlong point) { delete reinterpret_cast<ColorPt*>(point); }
// The comparison is handed to Compare as a function, and this one asks for exactly equal numbers,
// with no tolerance.
NATIVE(jboolean, pdf_ColorPt_Equals, jlong point, jlong other) {
  return Of(point).Compare(Of(other), &ColorPt::ExactlyEqual);
}
NATIVE(jint, pdf_ColorPt_HashCode, jlong point) {
  const double* components = Of(point).Components();
  return NumberHash(components[0], components[1], components[2], components[3]);
}
// The ending names the parameters, a long and four doubles, and so tells this overload from the
// one below, which sets a single component by its index.
NATIVE(void, pdf_ColorPt_Set__JDDDD, jlong point, jdouble x, jdouble y, jdouble z, jdouble w) {
  Of(point).Set(x, y, z, w);
}
NATIVE(void, pdf_ColorPt_Set__JID, jlong point, jint index, jdouble value) {
  Enter(env, [&] { Component(point, index) = value; });
}
NATIVE(jdouble, pdf_ColorPt_Get, jlong point, jint index) {
  return Enter(env, [&] { return Component(point, index); });
}
NATIVE(jdoubleArray, pdf_ColorPt_GetAll, jlong point) {
  const ColorPt& color = Of(point);
  // The array is as long as the number of colorants, so a colour with three gives three numbers.
  // The span only points into the record, which therefore has to live until the array is made.
  return Enter(env, [&] { return NewArray(env, std::span(color.Components(), size_t(color.GetColorantNum()))); });
}
NATIVE(void, pdf_ColorPt_SetColorantNum, jlong point, jint count) {
  Call<QOX_ColorPtSetColorantNum>(env, point, count);
}
