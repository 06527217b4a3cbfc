/*
 * Gives Java the markup properties of an annotation: title, subject, dates, popup, opacity, border
 * effect, interior colour, content rectangle and padding, plus rotation of its appearance. Each
 * method hands the annotation handle and any value to one QOX function through Call. Dates,
 * popups, colours, rectangles and padding cross as longs, the rest as ints, doubles or strings.
 * Nothing is cached here, so a getter asks the native side afresh.
 */
#include "com_kavello_pdf_annots_Markup.h"
#include "jni/annots/Points.h"
#include "jni/frame/Call.h"

using namespace qox;
using namespace qox::java;

// Binds to the UString variant of the setter, so its QOX name does not mirror that of the getter.
NATIVE(void, pdf_annots_Markup_SetTitle, jlong annot, jstring title) {
  Call<QOX_MarkupAnnotSetTitleUString>(env, annot, title);
}
NATIVE(jstring, pdf_annots_Markup_GetTitle, jlong annot) { return Call<QOX_MarkupAnnotGetTitle>(env, annot); }
NATIVE(jstring, pdf_annots_Markup_GetSubject, jlong annot) { return Call<QOX_MarkupAnnotGetSubject>(env, annot); }
NATIVE(void, pdf_annots_Markup_SetSubject, jlong annot, jstring subject) {
  Call<QOX_MarkupAnnotSetSubject>(env, annot, subject);
}
// The date crosses as a single long in both directions, and these bindings do not interpret it.
NATIVE(jlong, pdf_annots_Markup_GetCreationDates, jlong annot) {
  return Call<QOX_MarkupAnnotGetCreationDates>(env, annot);
}
NATIVE(void, pdf_annots_Markup_SetCreationDates, jlong annot, jlong date) {
  Call<QOX_MarkupAnnotSetCreationDates>(env, annot, date);
}
NATIVE(jlong, pdf_annots_Markup_GetPopup, jlong annot) { return Call<QOX_MarkupAnnotGetPopup>(env, annot); }
NATIVE(void, pdf_annots_Markup_SetPopup, jlong annot, jlong popup) { Call<QOX_MarkupAnnotSetPopup>(env, annot, popup); }
NATIVE(jdouble, pdf_annots_Markup_GetOpacity, jlong annot) { return Call<QOX_MarkupAnnotGetOpacity>(env, annot); }
NATIVE(void, pdf_annots_Markup_SetOpacity, jlong annot, jdouble opacity) {
  Call<QOX_MarkupAnnotSetOpacity>(env, annot, opacity);
}
// The effect is an int and its intensity a separate double, so changing both takes two calls from
// Java.
NATIVE(jint, pdf_annots_Markup_GetBorderEffect, jlong annot) {
  return Call<QOX_MarkupAnnotGetBorderEffect>(env, annot);
}
NATIVE(void, pdf_annots_Markup_SetBorderEffect, jlong annot, jint effect) {
  Call<QOX_MarkupAnnotSetBorderEffect>(env, annot, effect);
}
NATIVE(jdouble, pdf_annots_Markup_GetBorderEffectIntensity, jlong annot) {
  return Call<QOX_MarkupAnnotGetBorderEffectIntensity>(env, annot);
}
NATIVE(void, pdf_annots_Markup_SetBorderEffectIntensity, jlong annot, jdouble intensity) {
  Call<QOX_MarkupAnnotSetBorderEffectIntensity>(env, annot, intensity);
}
// Colour and component count come from two separate QOX functions here. For the text and line
// colours of FreeText, one function yields both, and ColorOf and ColorCountOf each keep one part.
NATIVE(jlong, pdf_annots_Markup_GetInteriorColor, jlong annot) {
  return Call<QOX_MarkupAnnotGetInteriorColor>(env, annot);
}
NATIVE(jint, pdf_annots_Markup_GetInteriorColorCompNum, jlong annot) {
  return Call<QOX_MarkupAnnotGetInteriorColorCompNum>(env, annot);
}
// The setter takes both parts at once, so colour and count must be passed as a matching pair.
NATIVE(void, pdf_annots_Markup_SetInteriorColor, jlong annot, jlong color, jint component_count) {
  Call<QOX_MarkupAnnotSetInteriorColor>(env, annot, color, component_count);
}
NATIVE(jlong, pdf_annots_Markup_GetContentRect, jlong annot) { return Call<QOX_MarkupAnnotGetContentRect>(env, annot); }
NATIVE(void, pdf_annots_Markup_SetContentRect, jlong annot, jlong rect) {
  Call<QOX_MarkupAnnotSetContentRect>(env, annot, rect);
}
NATIVE(jlong, pdf_annots_Markup_GetPadding, jlong annot) { return Call<QOX_MarkupAnnotGetPadding>(env, annot); }
NATIVE(void, pdf_annots_Markup_SetPadding, jlong annot, jlong padding) {
  Call<QOX_MarkupAnnotSetPadding>(env, annot, padding);
}
// The angle is passed on as given: 450 is not reduced to 90 here.
NATIVE(void, pdf_annots_Markup_RotateAppearance, jlong annot, jdouble degrees) {
  Call<QOX_MarkupAnnotRotateAppearance>(env, annot, degrees);
}
