/*
 * Lets Java create redaction annotations and set the areas they cover and what is shown over them.
 * The overlay can be a form or a text with its own font, size, alignment and repeat flag, and each
 * of these is passed to the library by a separate call. Quad points cross as one struct on the way
 * in and as single numbers on the way out. These functions only describe the redaction; none of
 * them applies it to the page.
 */
#include "com_kavello_pdf_annots_Redaction.h"
#include "jni/annots/Points.h"
#include "jni/frame/Call.h"

using namespace qox;
using namespace qox::java;

NATIVE(jlong, pdf_annots_Redaction_Create, jlong doc, jlong position) {
  return Call<QOX_RedactionAnnotCreate>(env, doc, position);
}
NATIVE(jint, pdf_annots_Redaction_GetQuadPointCount, jlong annot) {
  return Call<QOX_RedactionAnnotGetQuadPointCount>(env, annot);
}
NATIVE(void, pdf_annots_Redaction_SetQuadPoint, jlong annot, jint index, jdouble p1x, jdouble p1y, jdouble p2x,
       jdouble p2y, jdouble p3x, jdouble p3y, jdouble p4x, jdouble p4y) {
  // The eight numbers are four x and y pairs in field order. Two swapped arguments would still
  // compile, as they are all doubles.
  const QOX_QuadPoint quad = {p1x, p1y, p2x, p2y, p3x, p3y, p4x, p4y};
  // Passes the address of the local struct in place of a handle, which holds only for the length
  // of this call.
  Call<QOX_RedactionAnnotSetQuadPoint>(env, annot, index, reinterpret_cast<jlong>(&quad));
}
NATIVE(jlong, pdf_annots_Redaction_GetAppFormXO, jlong annot) {
  return Call<QOX_RedactionAnnotGetAppFormXO>(env, annot);
}
// The form is passed as a handle, and GetAppFormXO gives one back to Java.
NATIVE(void, pdf_annots_Redaction_SetAppFormXO, jlong annot, jlong form) {
  Call<QOX_RedactionAnnotSetAppFormXO>(env, annot, form);
}
NATIVE(jstring, pdf_annots_Redaction_GetOverlayText, jlong annot) {
  return Call<QOX_RedactionAnnotGetOverlayText>(env, annot);
}
NATIVE(void, pdf_annots_Redaction_SetOverlayText, jlong annot, jstring text) {
  Call<QOX_RedactionAnnotSetOverlayText>(env, annot, text);
}
NATIVE(jboolean, pdf_annots_Redaction_GetUseRepeat, jlong annot) {
  return Call<QOX_RedactionAnnotGetUseRepeat>(env, annot);
}
// Sets only the flag; the text to be repeated is set by SetOverlayText.
NATIVE(void, pdf_annots_Redaction_SetUseRepeat, jlong annot, jboolean repeat) {
  Call<QOX_RedactionAnnotSetUseRepeat>(env, annot, repeat);
}
NATIVE(jstring, pdf_annots_Redaction_GetOverlayTextAppearance, jlong annot) {
  return Call<QOX_RedactionAnnotGetOverlayTextAppearance>(env, annot);
}
// Takes the appearance as a string of operators, whereas the two setters below take the font name
// and the size as separate values.
NATIVE(void, pdf_annots_Redaction_SetOverlayTextAppearance, jlong annot, jstring operators) {
  Call<QOX_RedactionAnnotSetOverlayTextAppearance>(env, annot, operators);
}
// The font name and size have no getters of their own here; GetOverlayTextAppearance returns the
// appearance string.
NATIVE(void, pdf_annots_Redaction_SetOverlayTextFont, jlong annot, jstring name) {
  Call<QOX_RedactionAnnotSetOverlayTextFont>(env, annot, name);
}
NATIVE(void, pdf_annots_Redaction_SetOverlayTextFontSize, jlong annot, jdouble size) {
  Call<QOX_RedactionAnnotSetOverlayTextFontSize>(env, annot, size);
}
NATIVE(jint, pdf_annots_Redaction_GetQuadForm, jlong annot) { return Call<QOX_RedactionAnnotGetQuadForm>(env, annot); }
// Despite the name this has nothing to do with the quad points: the int is the alignment of the
// overlay text, which PDF calls quadding.
NATIVE(void, pdf_annots_Redaction_SetQuadForm, jlong annot, jint alignment) {
  Call<QOX_RedactionAnnotSetQuadForm>(env, annot, alignment);
}
// As with links, each of these eight getters fetches the complete quad and keeps one field. For
// the first corner of quad 2, Java calls p1x and p1y, both with index 2.
NATIVE(jdouble, pdf_annots_Redaction_GetQuadPointp1x, jlong annot, jint index) {
  return QuadOf<QOX_RedactionAnnotGetQuadPoint>(env, annot, index).p1x;
}
NATIVE(jdouble, pdf_annots_Redaction_GetQuadPointp1y, jlong annot, jint index) {
  return QuadOf<QOX_RedactionAnnotGetQuadPoint>(env, annot, index).p1y;
}
NATIVE(jdouble, pdf_annots_Redaction_GetQuadPointp2x, jlong annot, jint index) {
  return QuadOf<QOX_RedactionAnnotGetQuadPoint>(env, annot, index).p2x;
}
NATIVE(jdouble, pdf_annots_Redaction_GetQuadPointp2y, jlong annot, jint index) {
  return QuadOf<QOX_RedactionAnnotGetQuadPoint>(env, annot, index).p2y;
}
NATIVE(jdouble, pdf_annots_Redaction_GetQuadPointp3x, jlong annot, jint index) {
  return QuadOf<QOX_RedactionAnnotGetQuadPoint>(env, annot, index).p3x;
}
NATIVE(jdouble, pdf_annots_Redaction_GetQuadPointp3y, jlong annot, jint index) {
  return QuadOf<QOX_RedactionAnnotGetQuadPoint>(env, annot, index).p3y;
}
NATIVE(jdouble, pdf_annots_Redaction_GetQuadPointp4x, jlong annot, jint index) {
  return QuadOf<QOX_RedactionAnnotGetQuadPoint>(env, annot, index).p4x;
}
// The last of the eight. A new field would need its own getter here and a matching native method
// in Java.
NATIVE(jdouble, pdf_annots_Redaction_GetQuadPointp4y, jlong annot, jint index) {
  return QuadOf<QOX_RedactionAnnotGetQuadPoint>(env, annot, index).p4y;
}
