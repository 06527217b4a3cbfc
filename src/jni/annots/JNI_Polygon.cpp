/*
 * Binds the Java Polygon class to the QOX function that creates the annotation.
 */
#include "com_kavello_pdf_annots_Polygon.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_annots_Polygon_Create, jlong doc, jlong position) {
  return Call<QOX_PolygonAnnotCreate>(env, doc, position);
}
