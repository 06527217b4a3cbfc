/*
 * Connects the Java Line class to the QOX functions for line annotations: end points, ending
 * styles, intent, leader lines and caption placement. Scalars pass straight through Call. An end
 * point is a QOX_Point on the native side but two doubles in Java, so a setter packs x and y into
 * a local struct, and a getter fetches the struct through PointOf and returns one field. The code
 * holds no state of its own and works on the annotation behind the long handle.
 */
#include "com_kavello_pdf_annots_Line.h"
#include "jni/annots/Points.h"
#include "jni/frame/Call.h"

using namespace qox;
using namespace qox::java;

NATIVE(jlong, pdf_annots_Line_Create, jlong doc, jlong position) {
  return Call<QOX_LineAnnotCreate>(env, doc, position);
}
// Both coordinates go in together, so to move only x Java must read y first and pass it back.
NATIVE(void, pdf_annots_Line_SetStartPoint, jlong annot, jdouble x, jdouble y) {
  const QOX_Point point = {x, y};
  // The QOX function takes the point by address, carried here in a jlong. The point is on the
  // stack, so the address must not be used after this method returns.
  Call<QOX_LineAnnotSetStartPoint>(env, annot, reinterpret_cast<jlong>(&point));
}
NATIVE(void, pdf_annots_Line_SetEndPoint, jlong annot, jdouble x, jdouble y) {
  const QOX_Point point = {x, y};
  Call<QOX_LineAnnotSetEndPoint>(env, annot, reinterpret_cast<jlong>(&point));
}
// Styles cross as plain ints with no range check or mapping here, so the Java constants must agree
// with the numbers the QOX functions use. The same goes for the intent type.
NATIVE(jint, pdf_annots_Line_GetStartStyle, jlong annot) { return Call<QOX_LineAnnotGetStartStyle>(env, annot); }
NATIVE(void, pdf_annots_Line_SetStartStyle, jlong annot, jint style) {
  Call<QOX_LineAnnotSetStartStyle>(env, annot, style);
}
NATIVE(jint, pdf_annots_Line_GetEndStyle, jlong annot) { return Call<QOX_LineAnnotGetEndStyle>(env, annot); }
NATIVE(void, pdf_annots_Line_SetEndStyle, jlong annot, jint style) {
  Call<QOX_LineAnnotSetEndStyle>(env, annot, style);
}
NATIVE(jint, pdf_annots_Line_GetIntentType, jlong annot) { return Call<QOX_LineAnnotGetIntentType>(env, annot); }
NATIVE(void, pdf_annots_Line_SetIntentType, jlong annot, jint intent) {
  Call<QOX_LineAnnotSetIntentType>(env, annot, intent);
}
// Length, extension length and offset are three independent doubles, each with its own getter and
// setter. These methods neither scale nor clamp them.
NATIVE(jdouble, pdf_annots_Line_GetLeaderLineLength, jlong annot) {
  return Call<QOX_LineAnnotGetLeaderLineLength>(env, annot);
}
NATIVE(void, pdf_annots_Line_SetLeaderLineLength, jlong annot, jdouble length) {
  Call<QOX_LineAnnotSetLeaderLineLength>(env, annot, length);
}
NATIVE(jdouble, pdf_annots_Line_GetLeaderLineExtensionLength, jlong annot) {
  return Call<QOX_LineAnnotGetLeaderLineExtensionLength>(env, annot);
}
NATIVE(void, pdf_annots_Line_SetLeaderLineExtensionLength, jlong annot, jdouble length) {
  Call<QOX_LineAnnotSetLeaderLineExtensionLength>(env, annot, length);
}
NATIVE(jdouble, pdf_annots_Line_GetLeaderLineOffset, jlong annot) {
  return Call<QOX_LineAnnotGetLeaderLineOffset>(env, annot);
}
NATIVE(void, pdf_annots_Line_SetLeaderLineOffset, jlong annot, jdouble offset) {
  Call<QOX_LineAnnotSetLeaderLineOffset>(env, annot, offset);
}
NATIVE(jboolean, pdf_annots_Line_GetShowCaption, jlong annot) { return Call<QOX_LineAnnotGetShowCaption>(env, annot); }
NATIVE(void, pdf_annots_Line_SetShowCaption, jlong annot, jboolean shown) {
  Call<QOX_LineAnnotSetShowCaption>(env, annot, shown);
}
// The matching reader is GetCaptionPosition, the last method here. The Java names differ, but the
// QOX names pair up as SetCapPos and GetCapPos.
NATIVE(void, pdf_annots_Line_SetCapPos, jlong annot, jint position) {
  Call<QOX_LineAnnotSetCapPos>(env, annot, position);
}
// The horizontal and vertical text offsets have separate setters, unlike the end points, so one
// can be changed without passing the other.
NATIVE(jdouble, pdf_annots_Line_GetTextHOffset, jlong annot) { return Call<QOX_LineAnnotGetTextHOffset>(env, annot); }
NATIVE(void, pdf_annots_Line_SetTextHOffset, jlong annot, jdouble offset) {
  Call<QOX_LineAnnotSetTextHOffset>(env, annot, offset);
}
NATIVE(jdouble, pdf_annots_Line_GetTextVOffset, jlong annot) { return Call<QOX_LineAnnotGetTextVOffset>(env, annot); }
NATIVE(void, pdf_annots_Line_SetTextVOffset, jlong annot, jdouble offset) {
  Call<QOX_LineAnnotSetTextVOffset>(env, annot, offset);
}
// PointOf gets no index here, so the QOX function receives just the annotation and the output
// point. Java needs a second call for y, and if the line changes between the two, x and y belong
// to different points.
NATIVE(jdouble, pdf_annots_Line_GetStartPointx, jlong annot) {
  return PointOf<QOX_LineAnnotGetStartPoint>(env, annot).x;
}
NATIVE(jdouble, pdf_annots_Line_GetStartPointy, jlong annot) {
  return PointOf<QOX_LineAnnotGetStartPoint>(env, annot).y;
}
NATIVE(jdouble, pdf_annots_Line_GetEndPointx, jlong annot) { return PointOf<QOX_LineAnnotGetEndPoint>(env, annot).x; }
NATIVE(jdouble, pdf_annots_Line_GetEndPointy, jlong annot) { return PointOf<QOX_LineAnnotGetEndPoint>(env, annot).y; }
NATIVE(jint, pdf_annots_Line_GetCaptionPosition, jlong annot) { return Call<QOX_LineAnnotGetCapPos>(env, annot); }
