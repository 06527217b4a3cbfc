/*
 * Lets Java create link annotations and work with their action, highlighting mode and quad points.
 * Most functions pass their arguments to one library function. The quad points need more:
 * SetQuadPoint gathers eight numbers into one struct, and eight getters take such a struct apart
 * again, one number per call.
 */
#include "com_kavello_pdf_annots_Link.h"
#include "jni/annots/Points.h"
#include "jni/frame/Call.h"

using namespace qox;
using namespace qox::java;

NATIVE(jlong, pdf_annots_Link_Create__JJ, jlong doc, jlong position) {
  return Call<QOX_LinkAnnotCreate>(env, doc, position);
}
// Joins two library calls, creating the link and then setting its action. A zero handle means
// there is no link to give the action to, so the second call is skipped and the zero goes back to
// Java.
NATIVE(jlong, pdf_annots_Link_Create__JJJ, jlong doc, jlong position, jlong action) {
  const jlong link = Call<QOX_LinkAnnotCreate>(env, doc, position);
  if (link) Call<QOX_LinkAnnotSetAction>(env, link, action);
  return link;
}
NATIVE(jlong, pdf_annots_Link_GetAction, jlong annot) { return Call<QOX_LinkAnnotGetAction>(env, annot); }
NATIVE(void, pdf_annots_Link_SetAction, jlong annot, jlong action) { Call<QOX_LinkAnnotSetAction>(env, annot, action); }
NATIVE(void, pdf_annots_Link_RemoveAction, jlong annot) { Call<QOX_LinkAnnotRemoveAction>(env, annot); }
NATIVE(jint, pdf_annots_Link_GetHighlightingMode, jlong annot) {
  return Call<QOX_LinkAnnotGetHighlightingMode>(env, annot);
}
NATIVE(void, pdf_annots_Link_SetHighlightingMode, jlong annot, jint mode) {
  Call<QOX_LinkAnnotSetHighlightingMode>(env, annot, mode);
}
NATIVE(jint, pdf_annots_Link_GetQuadPointCount, jlong annot) {
  return Call<QOX_LinkAnnotGetQuadPointCount>(env, annot);
}
NATIVE(void, pdf_annots_Link_SetQuadPoint, jlong annot, jint index, jdouble p1x, jdouble p1y, jdouble p2x, jdouble p2y,
       jdouble p3x, jdouble p3y, jdouble p4x, jdouble p4y) {
  // The initialiser goes by position, so the order of the numbers has to match the fields of
  // QOX_QuadPoint.
  const QOX_QuadPoint quad = {p1x, p1y, p2x, p2y, p3x, p3y, p4x, p4y};
  // The struct's address crosses as a jlong, like a handle. It points into this function's stack
  // and is valid only until the function returns.
  Call<QOX_LinkAnnotSetQuadPoint>(env, annot, index, reinterpret_cast<jlong>(&quad));
}
// Fetches the whole quad for the index and returns one number of it. Reading a full quad therefore
// takes eight calls with the same index, and a SetQuadPoint between them would mix old and new
// corners.
NATIVE(jdouble, pdf_annots_Link_GetQuadPointp1x, jlong annot, jint index) {
  return QuadOf<QOX_LinkAnnotGetQuadPoint>(env, annot, index).p1x;
}
NATIVE(jdouble, pdf_annots_Link_GetQuadPointp1y, jlong annot, jint index) {
  return QuadOf<QOX_LinkAnnotGetQuadPoint>(env, annot, index).p1y;
}
NATIVE(jdouble, pdf_annots_Link_GetQuadPointp2x, jlong annot, jint index) {
  return QuadOf<QOX_LinkAnnotGetQuadPoint>(env, annot, index).p2x;
}
NATIVE(jdouble, pdf_annots_Link_GetQuadPointp2y, jlong annot, jint index) {
  return QuadOf<QOX_LinkAnnotGetQuadPoint>(env, annot, index).p2y;
}
NATIVE(jdouble, pdf_annots_Link_GetQuadPointp3x, jlong annot, jint index) {
  return QuadOf<QOX_LinkAnnotGetQuadPoint>(env, annot, index).p3x;
}
NATIVE(jdouble, pdf_annots_Link_GetQuadPointp3y, jlong annot, jint index) {
  return QuadOf<QOX_LinkAnnotGetQuadPoint>(env, annot, index).p3y;
}
NATIVE(jdouble, pdf_annots_Link_GetQuadPointp4x, jlong annot, jint index) {
  return QuadOf<QOX_LinkAnnotGetQuadPoint>(env, annot, index).p4x;
}
NATIVE(jdouble, pdf_annots_Link_GetQuadPointp4y, jlong annot, jint index) {
  return QuadOf<QOX_LinkAnnotGetQuadPoint>(env, annot, index).p4y;
}
