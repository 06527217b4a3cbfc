#include "com_kavello_pdf_annots_Screen.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jint, pdf_annots_Screen_GetRotation, jlong annot) { return Call<QOX_AnnotGetRotation>(env, annot); }
NATIVE(void, pdf_annots_Screen_SetRotation, jlong annot, jint degrees) {
  Call<QOX_AnnotSetRotation>(env, annot, degrees);
}
NATIVE(jlong, pdf_annots_Screen_Create, jlong doc, jlong position) {
  return Call<QOX_ScreenAnnotCreate>(env, doc, position);
}
NATIVE(jstring, pdf_annots_Screen_GetTitle, jlong annot) { return Call<QOX_ScreenAnnotGetTitle>(env, annot); }
NATIVE(void, pdf_annots_Screen_SetTitle, jlong annot, jstring title) {
  Call<QOX_ScreenAnnotSetTitle>(env, annot, title);
}
NATIVE(jlong, pdf_annots_Screen_GetBorderColor, jlong annot) { return Call<QOX_ScreenAnnotGetBorderColor>(env, annot); }
NATIVE(jint, pdf_annots_Screen_GetBorderColorCompNum, jlong annot) {
  return Call<QOX_ScreenAnnotGetBorderColorCompNum>(env, annot);
}
NATIVE(void, pdf_annots_Screen_SetBorderColor, jlong annot, jlong color, jint component_count) {
  Call<QOX_ScreenAnnotSetBorderColor>(env, annot, color, component_count);
}
NATIVE(jlong, pdf_annots_Screen_GetBackgroundColor, jlong annot) {
  return Call<QOX_ScreenAnnotGetBackgroundColor>(env, annot);
}
NATIVE(jint, pdf_annots_Screen_GetBackgroundColorCompNum, jlong annot) {
  return Call<QOX_ScreenAnnotGetBackgroundColorCompNum>(env, annot);
}
NATIVE(void, pdf_annots_Screen_SetBackgroundColor, jlong annot, jlong color, jint component_count) {
  Call<QOX_ScreenAnnotSetBackgroundColor>(env, annot, color, component_count);
}
NATIVE(jstring, pdf_annots_Screen_GetStaticCaptionText, jlong annot) {
  return Call<QOX_ScreenAnnotGetStaticCaptionText>(env, annot);
}
NATIVE(void, pdf_annots_Screen_SetStaticCaptionText, jlong annot, jstring text) {
  Call<QOX_ScreenAnnotSetStaticCaptionText>(env, annot, text);
}
NATIVE(jstring, pdf_annots_Screen_GetRolloverCaptionText, jlong annot) {
  return Call<QOX_ScreenAnnotGetRolloverCaptionText>(env, annot);
}
NATIVE(void, pdf_annots_Screen_SetRolloverCaptionText, jlong annot, jstring text) {
  Call<QOX_ScreenAnnotSetRolloverCaptionText>(env, annot, text);
}
NATIVE(jstring, pdf_annots_Screen_GetMouseDownCaptionText, jlong annot) {
  return Call<QOX_ScreenAnnotGetMouseDownCaptionText>(env, annot);
}
NATIVE(void, pdf_annots_Screen_SetMouseDownCaptionText, jlong annot, jstring text) {
  Call<QOX_ScreenAnnotSetMouseDownCaptionText>(env, annot, text);
}
NATIVE(jlong, pdf_annots_Screen_GetStaticIcon, jlong annot) { return Call<QOX_ScreenAnnotGetStaticIcon>(env, annot); }
NATIVE(void, pdf_annots_Screen_SetStaticIcon, jlong annot, jlong icon) {
  Call<QOX_ScreenAnnotSetStaticIcon>(env, annot, icon);
}
NATIVE(jlong, pdf_annots_Screen_GetRolloverIcon, jlong annot) {
  return Call<QOX_ScreenAnnotGetRolloverIcon>(env, annot);
}
NATIVE(void, pdf_annots_Screen_SetRolloverIcon, jlong annot, jlong icon) {
  Call<QOX_ScreenAnnotSetRolloverIcon>(env, annot, icon);
}
NATIVE(jlong, pdf_annots_Screen_GetMouseDownIcon, jlong annot) {
  return Call<QOX_ScreenAnnotGetMouseDownIcon>(env, annot);
}
NATIVE(void, pdf_annots_Screen_SetMouseDownIcon, jlong annot, jlong icon) {
  Call<QOX_ScreenAnnotSetMouseDownIcon>(env, annot, icon);
}
NATIVE(jint, pdf_annots_Screen_GetIconCaptionRelation, jlong annot) {
  return Call<QOX_ScreenAnnotGetIconCaptionRelation>(env, annot);
}
NATIVE(void, pdf_annots_Screen_SetIconCaptionRelation, jlong annot, jint relation) {
  Call<QOX_ScreenAnnotSetIconCaptionRelation>(env, annot, relation);
}
NATIVE(jint, pdf_annots_Screen_GetScaleCondition, jlong annot) {
  return Call<QOX_ScreenAnnotGetScaleCondition>(env, annot);
}
NATIVE(void, pdf_annots_Screen_SetScaleCondition, jlong annot, jint condition) {
  Call<QOX_ScreenAnnotSetScaleCondition>(env, annot, condition);
}
NATIVE(jint, pdf_annots_Screen_GetScaleType, jlong annot) { return Call<QOX_ScreenAnnotGetScaleType>(env, annot); }
NATIVE(void, pdf_annots_Screen_SetScaleType, jlong annot, jint type) {
  Call<QOX_ScreenAnnotSetScaleType>(env, annot, type);
}
NATIVE(jdouble, pdf_annots_Screen_GetHIconLeftOver, jlong annot) {
  return Call<QOX_ScreenAnnotGetHIconLeftOver>(env, annot);
}
NATIVE(void, pdf_annots_Screen_SetHIconLeftOver, jlong annot, jdouble share) {
  Call<QOX_ScreenAnnotSetHIconLeftOver>(env, annot, share);
}
NATIVE(jdouble, pdf_annots_Screen_GetVIconLeftOver, jlong annot) {
  return Call<QOX_ScreenAnnotGetVIconLeftOver>(env, annot);
}
NATIVE(void, pdf_annots_Screen_SetVIconLeftOver, jlong annot, jdouble share) {
  Call<QOX_ScreenAnnotSetVIconLeftOver>(env, annot, share);
}
NATIVE(jboolean, pdf_annots_Screen_GetFitFull, jlong annot) { return Call<QOX_ScreenAnnotGetFitFull>(env, annot); }
NATIVE(void, pdf_annots_Screen_SetFitFull, jlong annot, jboolean covers_border) {
  Call<QOX_ScreenAnnotSetFitFull>(env, annot, covers_border);
}
NATIVE(jlong, pdf_annots_Screen_GetAction, jlong annot) { return Call<QOX_ScreenAnnotGetAction>(env, annot); }
NATIVE(void, pdf_annots_Screen_SetAction, jlong annot, jlong action) {
  Call<QOX_ScreenAnnotSetAction>(env, annot, action);
}
