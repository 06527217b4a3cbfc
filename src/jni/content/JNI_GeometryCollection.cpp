/*
 * Finds, for Java, the point in a page's geometry that is nearest to a given one. A collection is
 * made from a document and a page number, queried as often as needed through its handle, and then
 * destroyed.
 */
#include "com_kavello_pdf_GeometryCollection.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jdoubleArray, pdf_GeometryCollection_SnapToNearest, jlong collection, jdouble x, jdouble y, jint mode) {
  return Enter(env, [&] {
    QOX_Point point = {};
    Check([&] {
      return QOX_GeometryCollectionSnapToNearest(reinterpret_cast<QOX_GeometryCollection>(collection), x, y, mode,
                                                 &point);
    });
    // Passes on two doubles starting at x, so Java gets an array of length 2. This relies on
    // QOX_Point keeping its two coordinates next to each other, with x first.
    return NewArray(env, std::span(&point.x, 2));
  });
}
NATIVE(jdoubleArray, pdf_GeometryCollection_SnapToNearestPixel, jlong collection, jdouble x, jdouble y, jdouble dpi,
       jint mode) {
  return Enter(env, [&] {
    QOX_Point point = {};
    Check([&] {
      return QOX_GeometryCollectionSnapToNearestPixel(reinterpret_cast<QOX_GeometryCollection>(collection), x, y, dpi,
                                                      mode, &point);
    });
    return NewArray(env, std::span(&point.x, 2));
  });
}
NATIVE(void, pdf_GeometryCollection_Destroy, jlong collection) { Call<QOX_GeometryCollectionDestroy>(env, collection); }
NATIVE(jlong, pdf_GeometryCollection_GeometryCollectionCreate, jlong doc, jint page_number) {
  return Call<QOX_PDFDocGetGeometryCollectionForPage>(env, doc, page_number);
}
