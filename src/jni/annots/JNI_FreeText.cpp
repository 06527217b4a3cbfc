/*
 * Exposes free text annotations to Java by forwarding the annotation handle and plain values to
 * QOX functions. Simple properties pass straight through Call. Points and colours have several
 * parts, so the callout setters build QOX_Point locals from loose doubles, while the getters fetch
 * the whole callout line or colour again for each number Java asks for. No state is kept here
 * between calls, so a change to the annotation between two getters shows up in the second.
 */
#include "com_kavello_pdf_annots_FreeText.h"
#include "jni/annots/Points.h"
#include "jni/frame/Call.h"

using namespace qox;
using namespace qox::java;

// Reads the three callout points in one native call and hands back the one at index, which must be
// 0 to 2 because nothing checks it. The array starts zeroed, so a point that the QOX function
// leaves unwritten comes back as (0, 0).
static QOX_Point CalloutPoint(JNIEnv* env, jlong annot, int index) {
  return Enter(env, [&] {
    QOX_Point points[3] = {};
    Check([&] {
      return QOX_FreeTextAnnotGetCalloutLinePoints(reinterpret_cast<QOX_Annot>(annot), &points[0], &points[1],
                                                   &points[2]);
    });
    return points[index];
  });
}

NATIVE(jlong, pdf_annots_FreeText_Create, jlong doc, jlong position) {
  return Call<QOX_FreeTextAnnotCreate>(env, doc, position);
}
NATIVE(jstring, pdf_annots_FreeText_GetDefaultAppearance, jlong annot) {
  return Call<QOX_FreeTextAnnotGetDefaultAppearance>(env, annot);
}
NATIVE(void, pdf_annots_FreeText_SetDefaultAppearance, jlong annot, jstring operators) {
  Call<QOX_FreeTextAnnotSetDefaultAppearance>(env, annot, operators);
}
NATIVE(jint, pdf_annots_FreeText_GetQuaddingFormat, jlong annot) {
  return Call<QOX_FreeTextAnnotGetQuaddingFormat>(env, annot);
}
NATIVE(void, pdf_annots_FreeText_SetQuaddingFormat, jlong annot, jint alignment) {
  Call<QOX_FreeTextAnnotSetQuaddingFormat>(env, annot, alignment);
}
// The suffix is JNI's encoding of the argument types, needed because the Java method is
// overloaded: J is the long handle and each D a double, here six for three points. It must match
// the Java signature or the method won't link.
NATIVE(void, pdf_annots_FreeText_SetCalloutLinePoints__JDDDDDD, jlong annot, jdouble x1, jdouble y1, jdouble x2,
       jdouble y2, jdouble x3, jdouble y3) {
  const QOX_Point start = {x1, y1}, knee = {x2, y2}, end = {x3, y3};
  // The points travel as addresses inside jlong arguments. They are locals, so the addresses are
  // valid only until this method returns.
  Call<QOX_FreeTextAnnotSetCalloutLinePoints>(env, annot, reinterpret_cast<jlong>(&start),
                                              reinterpret_cast<jlong>(&knee), reinterpret_cast<jlong>(&end));
}
// The two-point form has no knee: four doubles give a start and an end, and a separate QOX
// function takes them.
NATIVE(void, pdf_annots_FreeText_SetCalloutLinePoints__JDDDD, jlong annot, jdouble x1, jdouble y1, jdouble x2,
       jdouble y2) {
  const QOX_Point start = {x1, y1}, end = {x2, y2};
  Call<QOX_FreeTextAnnotSetCalloutLinePointsTwo>(env, annot, reinterpret_cast<jlong>(&start),
                                                 reinterpret_cast<jlong>(&end));
}
NATIVE(jint, pdf_annots_FreeText_GetIntentName, jlong annot) {
  return Call<QOX_FreeTextAnnotGetIntentName>(env, annot);
}
NATIVE(void, pdf_annots_FreeText_SetIntentName, jlong annot, jint intent) {
  Call<QOX_FreeTextAnnotSetIntentName>(env, annot, intent);
}
NATIVE(jint, pdf_annots_FreeText_GetEndingStyle, jlong annot) {
  return Call<QOX_FreeTextAnnotGetEndingStyle>(env, annot);
}
NATIVE(void, pdf_annots_FreeText_SetEndingStyle__JI, jlong annot, jint style) {
  Call<QOX_FreeTextAnnotSetEndingStyle>(env, annot, style);
}
// In the suffix, Ljava_lang_String_2 stands for Ljava/lang/String; because JNI writes a slash as _
// and a semicolon as _2. This overload takes the style as a string, the one above as an int.
NATIVE(void, pdf_annots_FreeText_SetEndingStyle__JLjava_lang_String_2, jlong annot, jstring style) {
  Call<QOX_FreeTextAnnotSetEndingStyleName>(env, annot, style);
}
// The colour arrives as a long with its component count beside it, the same two values that Java
// gets back from GetTextColor and GetTextColorCompNum.
NATIVE(void, pdf_annots_FreeText_SetTextColor, jlong annot, jlong color, jint component_count) {
  Call<QOX_FreeTextAnnotSetTextColor>(env, annot, color, component_count);
}
NATIVE(jlong, pdf_annots_FreeText_GetTextColor, jlong annot) {
  return ColorOf<QOX_FreeTextAnnotGetTextColor>(env, annot);
}
NATIVE(void, pdf_annots_FreeText_SetLineColor, jlong annot, jlong color, jint component_count) {
  Call<QOX_FreeTextAnnotSetLineColor>(env, annot, color, component_count);
}
NATIVE(jlong, pdf_annots_FreeText_GetLineColor, jlong annot) {
  return ColorOf<QOX_FreeTextAnnotGetLineColor>(env, annot);
}
NATIVE(void, pdf_annots_FreeText_SetFontName, jlong annot, jstring name) {
  Call<QOX_FreeTextAnnotSetFontName>(env, annot, name);
}
NATIVE(void, pdf_annots_FreeText_SetFontSize, jlong annot, jdouble size) {
  Call<QOX_FreeTextAnnotSetFontSize>(env, annot, size);
}
NATIVE(jdouble, pdf_annots_FreeText_GetFontSize, jlong annot) { return Call<QOX_FreeTextAnnotGetFontSize>(env, annot); }
// Each of the six coordinate getters runs the full three-point fetch and keeps one number: index 2
// with .y, for example, gives the y of the third point.
NATIVE(jdouble, pdf_annots_FreeText_GetCalloutLinePoint1x, jlong annot) { return CalloutPoint(env, annot, 0).x; }
NATIVE(jdouble, pdf_annots_FreeText_GetCalloutLinePoint1y, jlong annot) { return CalloutPoint(env, annot, 0).y; }
NATIVE(jdouble, pdf_annots_FreeText_GetCalloutLinePoint2x, jlong annot) { return CalloutPoint(env, annot, 1).x; }
NATIVE(jdouble, pdf_annots_FreeText_GetCalloutLinePoint2y, jlong annot) { return CalloutPoint(env, annot, 1).y; }
NATIVE(jdouble, pdf_annots_FreeText_GetCalloutLinePoint3x, jlong annot) { return CalloutPoint(env, annot, 2).x; }
NATIVE(jdouble, pdf_annots_FreeText_GetCalloutLinePoint3y, jlong annot) { return CalloutPoint(env, annot, 2).y; }
// Calls the same QOX function as GetTextColor but keeps the count instead of the colour.
NATIVE(jint, pdf_annots_FreeText_GetTextColorCompNum, jlong annot) {
  return ColorCountOf<QOX_FreeTextAnnotGetTextColor>(env, annot);
}
NATIVE(jint, pdf_annots_FreeText_GetLineColorCompNum, jlong annot) {
  return ColorCountOf<QOX_FreeTextAnnotGetLineColor>(env, annot);
}
