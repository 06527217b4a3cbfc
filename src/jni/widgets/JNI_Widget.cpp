/*
 * Reads and writes the properties of a widget annotation, with each native method naming its
 * library function as a template argument. Nothing is stored here: the annotation is given as a
 * jlong handle on every call. Most properties are a getter and a setter, but a colour also has a
 * component count, which Java reads with a call of its own and passes along when it sets the
 * colour.
 */
#include "com_kavello_pdf_annots_Widget.h"
#include "jni/annots/Points.h"
#include "jni/frame/Call.h"

using namespace qox;
using namespace qox::java;

// Rotation goes through the functions for annotations in general, not through those for widgets as
// most of the calls below do.
NATIVE(jint, pdf_annots_Widget_GetRotation, jlong annot) { return Call<QOX_AnnotGetRotation>(env, annot); }
NATIVE(void, pdf_annots_Widget_SetRotation, jlong annot, jint degrees) {
  Call<QOX_AnnotSetRotation>(env, annot, degrees);
}
// There is only this one Create, with a field handle, so its name needs no suffix for the argument
// types.
NATIVE(jlong, pdf_annots_Widget_Create, jlong doc, jlong position, jlong field) {
  return Call<QOX_WidgetAnnotCreate>(env, doc, position, field);
}
NATIVE(jlong, pdf_annots_Widget_GetField, jlong annot) { return Call<QOX_WidgetAnnotGetField>(env, annot); }
// The mode is a plain int on both ways, so the Java constants have to agree with the values of the
// library.
NATIVE(jint, pdf_annots_Widget_GetHighlightingMode, jlong annot) {
  return Call<QOX_WidgetAnnotGetHighlightingMode>(env, annot);
}
NATIVE(void, pdf_annots_Widget_SetHighlightingMode, jlong annot, jint mode) {
  Call<QOX_WidgetAnnotSetHighlightingMode>(env, annot, mode);
}
NATIVE(jlong, pdf_annots_Widget_GetBorderColor, jlong annot) { return Call<QOX_WidgetAnnotGetBorderColor>(env, annot); }
// The colour handle alone does not tell Java how many components count, so this goes with
// GetBorderColor.
NATIVE(jint, pdf_annots_Widget_GetBorderColorCompNum, jlong annot) {
  return Call<QOX_WidgetAnnotGetBorderColorCompNum>(env, annot);
}
// The count must fit the colour passed with it, since the two arrive as separate arguments.
NATIVE(void, pdf_annots_Widget_SetBorderColor, jlong annot, jlong color, jint component_count) {
  Call<QOX_WidgetAnnotSetBorderColor>(env, annot, color, component_count);
}
NATIVE(jlong, pdf_annots_Widget_GetBackgroundColor, jlong annot) {
  return Call<QOX_WidgetAnnotGetBackgroundColor>(env, annot);
}
NATIVE(jint, pdf_annots_Widget_GetBackgroundColorCompNum, jlong annot) {
  return Call<QOX_WidgetAnnotGetBackgroundColorCompNum>(env, annot);
}
NATIVE(void, pdf_annots_Widget_SetBackgroundColor, jlong annot, jlong color, jint component_count) {
  Call<QOX_WidgetAnnotSetBackgroundColor>(env, annot, color, component_count);
}
// Captions come in three kinds, static, rollover and mouse down, each with its own pair of
// functions, so setting one here makes no call for the others.
NATIVE(jstring, pdf_annots_Widget_GetStaticCaptionText, jlong annot) {
  return Call<QOX_WidgetAnnotGetStaticCaptionText>(env, annot);
}
NATIVE(void, pdf_annots_Widget_SetStaticCaptionText, jlong annot, jstring text) {
  Call<QOX_WidgetAnnotSetStaticCaptionText>(env, annot, text);
}
NATIVE(jstring, pdf_annots_Widget_GetRolloverCaptionText, jlong annot) {
  return Call<QOX_WidgetAnnotGetRolloverCaptionText>(env, annot);
}
NATIVE(void, pdf_annots_Widget_SetRolloverCaptionText, jlong annot, jstring text) {
  Call<QOX_WidgetAnnotSetRolloverCaptionText>(env, annot, text);
}
NATIVE(jstring, pdf_annots_Widget_GetMouseDownCaptionText, jlong annot) {
  return Call<QOX_WidgetAnnotGetMouseDownCaptionText>(env, annot);
}
NATIVE(void, pdf_annots_Widget_SetMouseDownCaptionText, jlong annot, jstring text) {
  Call<QOX_WidgetAnnotSetMouseDownCaptionText>(env, annot, text);
}
// Icons have the same three kinds as captions but go across as jlong handles instead of strings.
NATIVE(jlong, pdf_annots_Widget_GetStaticIcon, jlong annot) { return Call<QOX_WidgetAnnotGetStaticIcon>(env, annot); }
NATIVE(void, pdf_annots_Widget_SetStaticIcon, jlong annot, jlong icon) {
  Call<QOX_WidgetAnnotSetStaticIcon>(env, annot, icon);
}
NATIVE(jlong, pdf_annots_Widget_GetRolloverIcon, jlong annot) {
  return Call<QOX_WidgetAnnotGetRolloverIcon>(env, annot);
}
NATIVE(void, pdf_annots_Widget_SetRolloverIcon, jlong annot, jlong icon) {
  Call<QOX_WidgetAnnotSetRolloverIcon>(env, annot, icon);
}
NATIVE(jlong, pdf_annots_Widget_GetMouseDownIcon, jlong annot) {
  return Call<QOX_WidgetAnnotGetMouseDownIcon>(env, annot);
}
NATIVE(void, pdf_annots_Widget_SetMouseDownIcon, jlong annot, jlong icon) {
  Call<QOX_WidgetAnnotSetMouseDownIcon>(env, annot, icon);
}
NATIVE(jint, pdf_annots_Widget_GetIconCaptionRelation, jlong annot) {
  return Call<QOX_WidgetAnnotGetIconCaptionRelation>(env, annot);
}
NATIVE(void, pdf_annots_Widget_SetIconCaptionRelation, jlong annot, jint relation) {
  Call<QOX_WidgetAnnotSetIconCaptionRelation>(env, annot, relation);
}
NATIVE(jint, pdf_annots_Widget_GetScaleCondition, jlong annot) {
  return Call<QOX_WidgetAnnotGetScaleCondition>(env, annot);
}
NATIVE(void, pdf_annots_Widget_SetScaleCondition, jlong annot, jint condition) {
  Call<QOX_WidgetAnnotSetScaleCondition>(env, annot, condition);
}
NATIVE(jint, pdf_annots_Widget_GetScaleType, jlong annot) { return Call<QOX_WidgetAnnotGetScaleType>(env, annot); }
NATIVE(void, pdf_annots_Widget_SetScaleType, jlong annot, jint type) {
  Call<QOX_WidgetAnnotSetScaleType>(env, annot, type);
}
// The horizontal and the vertical share are separate properties, so placing an icon in both
// directions takes two calls.
NATIVE(jdouble, pdf_annots_Widget_GetHIconLeftOver, jlong annot) {
  return Call<QOX_WidgetAnnotGetHIconLeftOver>(env, annot);
}
NATIVE(void, pdf_annots_Widget_SetHIconLeftOver, jlong annot, jdouble share) {
  Call<QOX_WidgetAnnotSetHIconLeftOver>(env, annot, share);
}
NATIVE(jdouble, pdf_annots_Widget_GetVIconLeftOver, jlong annot) {
  return Call<QOX_WidgetAnnotGetVIconLeftOver>(env, annot);
}
NATIVE(void, pdf_annots_Widget_SetVIconLeftOver, jlong annot, jdouble share) {
  Call<QOX_WidgetAnnotSetVIconLeftOver>(env, annot, share);
}
NATIVE(jboolean, pdf_annots_Widget_GetFitFull, jlong annot) { return Call<QOX_WidgetAnnotGetFitFull>(env, annot); }
NATIVE(void, pdf_annots_Widget_SetFitFull, jlong annot, jboolean covers_border) {
  Call<QOX_WidgetAnnotSetFitFull>(env, annot, covers_border);
}
// The action goes across as a handle, as do the field, the icons and the font.
NATIVE(jlong, pdf_annots_Widget_GetAction, jlong annot) { return Call<QOX_WidgetAnnotGetAction>(env, annot); }
NATIVE(void, pdf_annots_Widget_SetAction, jlong annot, jlong action) {
  Call<QOX_WidgetAnnotSetAction>(env, annot, action);
}
NATIVE(jlong, pdf_annots_Widget_GetFont, jlong annot) { return Call<QOX_WidgetAnnotGetFont>(env, annot); }
NATIVE(void, pdf_annots_Widget_SetFont, jlong annot, jlong font) { Call<QOX_WidgetAnnotSetFont>(env, annot, font); }
NATIVE(jdouble, pdf_annots_Widget_GetFontSize, jlong annot) { return Call<QOX_WidgetAnnotGetFontSize>(env, annot); }
NATIVE(void, pdf_annots_Widget_SetFontSize, jlong annot, jdouble size) {
  Call<QOX_WidgetAnnotSetFontSize>(env, annot, size);
}
// The text colour and its count come from the same library function. ColorOf returns the colour
// from it, while ColorCountOf below returns the count, so reading both from Java calls the
// function twice.
NATIVE(jlong, pdf_annots_Widget_GetTextColor, jlong annot) { return ColorOf<QOX_WidgetAnnotGetTextColor>(env, annot); }
NATIVE(void, pdf_annots_Widget_SetTextColor, jlong annot, jlong color, jint component_count) {
  Call<QOX_WidgetAnnotSetTextColor>(env, annot, color, component_count);
}
// Unlike the border and background counts, this one has no library function of its own.
NATIVE(jint, pdf_annots_Widget_GetTextColorCompNum, jlong annot) {
  return ColorCountOf<QOX_WidgetAnnotGetTextColor>(env, annot);
}
