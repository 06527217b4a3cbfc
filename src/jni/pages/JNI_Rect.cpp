// Rectangles for Java, which has their numbers itself: a record lives only while a call needs it.
#include "com_kavello_pdf_Rect.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_Rect_RectCreate, jdouble x1, jdouble y1, jdouble x2, jdouble y2) {
  return Call<QOX_RectInit>(env, x1, y1, x2, y2);
}
NATIVE(void, pdf_Rect_Destroy, jlong rect) { delete reinterpret_cast<QOX_Rect*>(rect); }
NATIVE(jdoubleArray, pdf_Rect_Get, jlong rect) {
  const auto& [x1, y1, x2, y2, array] = *reinterpret_cast<const QOX_Rect*>(rect);
  const jdouble corners[] = {x1, y1, x2, y2};
  const jdoubleArray result = env->NewDoubleArray(std::size(corners));
  if (result) env->SetDoubleArrayRegion(result, 0, std::size(corners), corners);
  return result;
}
