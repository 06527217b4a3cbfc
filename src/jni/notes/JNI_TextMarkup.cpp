#include "com_kavello_pdf_annots_TextMarkup.h"
#include "jni/annots/Points.h"
#include "jni/frame/Call.h"

using namespace qox;
using namespace qox::java;

NATIVE(jint, pdf_annots_TextMarkup_GetQuadPointCount, jlong annot) {
  return Call<QOX_TextMarkupAnnotGetQuadPointCount>(env, annot);
}
NATIVE(void, pdf_annots_TextMarkup_SetQuadPoint, jlong annot, jint index, jdouble p1x, jdouble p1y, jdouble p2x,
       jdouble p2y, jdouble p3x, jdouble p3y, jdouble p4x, jdouble p4y) {
  const QOX_QuadPoint quad = {p1x, p1y, p2x, p2y, p3x, p3y, p4x, p4y};
  Call<QOX_TextMarkupAnnotSetQuadPoint>(env, annot, index, reinterpret_cast<jlong>(&quad));
}
NATIVE(jdouble, pdf_annots_TextMarkup_GetQuadPointp1x, jlong annot, jint index) {
  return QuadOf<QOX_TextMarkupAnnotGetQuadPoint>(env, annot, index).p1x;
}
NATIVE(jdouble, pdf_annots_TextMarkup_GetQuadPointp1y, jlong annot, jint index) {
  return QuadOf<QOX_TextMarkupAnnotGetQuadPoint>(env, annot, index).p1y;
}
NATIVE(jdouble, pdf_annots_TextMarkup_GetQuadPointp2x, jlong annot, jint index) {
  return QuadOf<QOX_TextMarkupAnnotGetQuadPoint>(env, annot, index).p2x;
}
NATIVE(jdouble, pdf_annots_TextMarkup_GetQuadPointp2y, jlong annot, jint index) {
  return QuadOf<QOX_TextMarkupAnnotGetQuadPoint>(env, annot, index).p2y;
}
NATIVE(jdouble, pdf_annots_TextMarkup_GetQuadPointp3x, jlong annot, jint index) {
  return QuadOf<QOX_TextMarkupAnnotGetQuadPoint>(env, annot, index).p3x;
}
NATIVE(jdouble, pdf_annots_TextMarkup_GetQuadPointp3y, jlong annot, jint index) {
  return QuadOf<QOX_TextMarkupAnnotGetQuadPoint>(env, annot, index).p3y;
}
NATIVE(jdouble, pdf_annots_TextMarkup_GetQuadPointp4x, jlong annot, jint index) {
  return QuadOf<QOX_TextMarkupAnnotGetQuadPoint>(env, annot, index).p4x;
}
NATIVE(jdouble, pdf_annots_TextMarkup_GetQuadPointp4y, jlong annot, jint index) {
  return QuadOf<QOX_TextMarkupAnnotGetQuadPoint>(env, annot, index).p4y;
}
