/*
 * Binds the Java PolyLine class to the QOX functions that create the annotation and read or write
 * its vertices and intent. Vertices are addressed by index, and each coordinate getter fetches the
 * whole vertex and returns one number.
 */
#include "com_kavello_pdf_annots_PolyLine.h"
#include "jni/annots/Points.h"
#include "jni/frame/Call.h"

using namespace qox;
using namespace qox::java;

NATIVE(jlong, pdf_annots_PolyLine_Create, jlong doc, jlong position) {
  return Call<QOX_PolyLineAnnotCreate>(env, doc, position);
}
NATIVE(jint, pdf_annots_PolyLine_GetVertexCount, jlong annot) {
  return Call<QOX_PolyLineAnnotGetVertexCount>(env, annot);
}
NATIVE(void, pdf_annots_PolyLine_SetVertex, jlong annot, jint index, jdouble x, jdouble y) {
  const QOX_Point point = {x, y};
  // Passes the address of the local point, which lives only until this method returns.
  Call<QOX_PolyLineAnnotSetVertex>(env, annot, index, reinterpret_cast<jlong>(&point));
}
NATIVE(jint, pdf_annots_PolyLine_GetIntentName, jlong annot) {
  return Call<QOX_PolyLineAnnotGetIntentName>(env, annot);
}
NATIVE(void, pdf_annots_PolyLine_SetIntentName, jlong annot, jint intent) {
  Call<QOX_PolyLineAnnotSetIntentName>(env, annot, intent);
}
// PointOf turns the index into a uint32_t, so -1 would ask for vertex 4294967295.
NATIVE(jdouble, pdf_annots_PolyLine_GetVertexx, jlong annot, jint index) {
  return PointOf<QOX_PolyLineAnnotGetVertex>(env, annot, index).x;
}
NATIVE(jdouble, pdf_annots_PolyLine_GetVertexy, jlong annot, jint index) {
  return PointOf<QOX_PolyLineAnnotGetVertex>(env, annot, index).y;
}
