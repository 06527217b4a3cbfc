// Rectangles for Java, which has their numbers itself: a record lives only while a call needs it.
#include "com_kavello_pdf_Rect.h"
#include "jni/frame/Call.h"
#include "jni/values/NumberHash.h"

using namespace qox::java;

// The handle is the record's address itself, so it must come from a function that made a record,
// must not be 0, and must not have gone through Destroy yet.
static QOX_Rect& Of(jlong record) { return *reinterpret_cast<QOX_Rect*>(record); }

NATIVE(jlong, pdf_Rect_RectCreate__DDDD, jdouble x1, jdouble y1, jdouble x2, jdouble y2) {
  return Call<QOX_RectInit>(env, x1, y1, x2, y2);
}
NATIVE(jlong, pdf_Rect_RectCreate__J, jlong array) {
  return Enter(env, [&] {
    // The unique_ptr owns the record until release(), so an exception from Check frees it. Java
    // becomes the owner only after the attach has succeeded.
    auto rect = std::make_unique<QOX_Rect>();
    Check([&] { return QOX_RectAttach(rect.get(), reinterpret_cast<QOX_Obj>(array)); });
    return reinterpret_cast<jlong>(rect.release());
  });
}
// Ends Java's ownership of a record, at most once for each; 0 does nothing, as delete accepts
// null.
NATIVE(void, pdf_Rect_Destroy, jlong rect) { delete reinterpret_cast<QOX_Rect*>(rect); }
NATIVE(void, pdf_Rect_Attach, jlong rect, jlong array) { Call<QOX_RectAttach>(env, rect, array); }
NATIVE(jboolean, pdf_Rect_Update, jlong rect, jlong array) { return Call<QOX_RectUpdate>(env, rect, array); }

NATIVE(jdoubleArray, pdf_Rect_Get, jlong rect) { return CallFor<jdoubleArray, QOX_RectGet>(env, rect); }
NATIVE(void, pdf_Rect_Set, jlong rect, jdouble x1, jdouble y1, jdouble x2, jdouble y2) {
  Call<QOX_RectSet>(env, rect, x1, y1, x2, y2);
}
// These eight accessors touch one field directly, without Call or Enter, as a plain load or store
// cannot throw.
NATIVE(jdouble, pdf_Rect_GetX1, jlong rect) { return Of(rect).x1; }
NATIVE(jdouble, pdf_Rect_GetY1, jlong rect) { return Of(rect).y1; }
NATIVE(jdouble, pdf_Rect_GetX2, jlong rect) { return Of(rect).x2; }
NATIVE(jdouble, pdf_Rect_GetY2, jlong rect) { return Of(rect).y2; }
NATIVE(void, pdf_Rect_SetX1, jlong rect, jdouble x1) { Of(rect).x1 = x1; }
NATIVE(void, pdf_Rect_SetY1, jlong rect, jdouble y1) { Of(rect).y1 = y1; }
NATIVE(void, pdf_Rect_SetX2, jlong rect, jdouble x2) { Of(rect).x2 = x2; }
NATIVE(void, pdf_Rect_SetY2, jlong rect, jdouble y2) { Of(rect).y2 = y2; }

NATIVE(jdouble, pdf_Rect_Width, jlong rect) { return Call<QOX_RectWidth>(env, rect); }
NATIVE(jdouble, pdf_Rect_Height, jlong rect) { return Call<QOX_RectHeight>(env, rect); }
NATIVE(jboolean, pdf_Rect_Contains, jlong rect, jdouble x, jdouble y) {
  return Call<QOX_RectContains>(env, rect, x, y);
}
NATIVE(jboolean, pdf_Rect_IntersectRect, jlong rect, jlong first, jlong second) {
  return Call<QOX_RectIntersectRect>(env, rect, first, second);
}
NATIVE(void, pdf_Rect_Normalize, jlong rect) { Call<QOX_RectNormalize>(env, rect); }
NATIVE(void, pdf_Rect_Inflate__JD, jlong rect, jdouble amount) { Call<QOX_RectInflate1>(env, rect, amount); }
NATIVE(void, pdf_Rect_Inflate__JDD, jlong rect, jdouble x, jdouble y) { Call<QOX_RectInflate2>(env, rect, x, y); }
NATIVE(jboolean, pdf_Rect_Equals, jlong rect, jlong other) {
  // A structured binding must name every member, hence `array`, which is not compared: equal
  // numbers are enough. The comparison is exact, and a NaN makes a rectangle unequal even to
  // itself.
  const auto& [x1, y1, x2, y2, array] = Of(other);
  return Of(rect).x1 == x1 && Of(rect).y1 == y1 && Of(rect).x2 == x2 && Of(rect).y2 == y2;
}
NATIVE(jint, pdf_Rect_HashCode, jlong rect) {
  const auto& [x1, y1, x2, y2, array] = Of(rect);
  // Both x come before both y here, and the order decides the code: x1=1, y1=2, x2=3, y2=4 gives
  // 0x0482C341, whose lowest digits are 1 and 4 (100 & 15) for x1.
  return NumberHash(x1, x2, y1, y2);
}
