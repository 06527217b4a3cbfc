/*
 * Gives Java access to a reflow object, which turns page content into HTML. The object's handle
 * comes from elsewhere as a jlong; none of the functions here creates one. GetHtml returns the
 * text, GetAnnot and SetAnnot exchange annotations as strings, and the other setters pass one
 * option each to the object behind the handle, so no option is kept on this side.
 */
#include "com_kavello_pdf_Reflow.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jstring, pdf_Reflow_GetHtml, jlong reflow) { return Call<QOX_ReflowGetHtml>(env, reflow); }
// The string that goes in is an id, while SetAnnot takes JSON; both are jstring, so the types
// don't guard against a mix-up.
NATIVE(jstring, pdf_Reflow_GetAnnot, jlong reflow, jstring id) { return Call<QOX_ReflowGetAnnot>(env, reflow, id); }
// Returns a string, unlike the other setters, so a caller shouldn't treat it as a plain void
// setter.
NATIVE(jstring, pdf_Reflow_SetAnnot, jlong reflow, jstring json) { return Call<QOX_ReflowSetAnnot>(env, reflow, json); }
NATIVE(void, pdf_Reflow_SetIncludeImages, jlong reflow, jboolean include) {
  Call<QOX_ReflowSetIncludeImages>(env, reflow, include);
}
NATIVE(void, pdf_Reflow_SetHTMLOutputTextMarkup, jlong reflow, jboolean include) {
  Call<QOX_ReflowSetHTMLOutputTextMarkup>(env, reflow, include);
}
NATIVE(void, pdf_Reflow_SetMessageWhenNoReflowContent, jlong reflow, jstring content) {
  Call<QOX_ReflowSetMessageWhenNoReflowContent>(env, reflow, content);
}
NATIVE(void, pdf_Reflow_SetMessageWhenReflowFailed, jlong reflow, jstring content) {
  Call<QOX_ReflowSetMessageWhenReflowFailed>(env, reflow, content);
}
NATIVE(void, pdf_Reflow_SetHideBackgroundImages, jlong reflow, jboolean hide) {
  Call<QOX_ReflowSetHideBackgroundImages>(env, reflow, hide);
}
NATIVE(void, pdf_Reflow_SetHideImagesUnderText, jlong reflow, jboolean hide) {
  Call<QOX_ReflowSetHideImagesUnderText>(env, reflow, hide);
}
NATIVE(void, pdf_Reflow_SetHideImagesUnderInvisibleText, jlong reflow, jboolean hide) {
  Call<QOX_ReflowSetHideImagesUnderInvisibleText>(env, reflow, hide);
}
NATIVE(void, pdf_Reflow_SetDoNotReflowTextOverImages, jlong reflow, jboolean do_not_reflow) {
  Call<QOX_ReflowSetDoNotReflowTextOverImages>(env, reflow, do_not_reflow);
}
NATIVE(void, pdf_Reflow_SetFontOverrideName, jlong reflow, jstring font_family) {
  Call<QOX_ReflowSetFontOverrideName>(env, reflow, font_family);
}
NATIVE(void, pdf_Reflow_SetCustomStyles, jlong reflow, jstring styles) {
  Call<QOX_ReflowSetCustomStyles>(env, reflow, styles);
}
NATIVE(void, pdf_Reflow_SetIncludeBBoxForRecognizedZones, jlong reflow, jboolean include) {
  Call<QOX_ReflowSetIncludeBBoxForRecognizedZones>(env, reflow, include);
}
// Ends the life of the handle. Java must drop its copy of the number, since a later call with it
// would reach an object that is gone.
NATIVE(void, pdf_Reflow_Destroy, jlong reflow) { Call<QOX_ReflowDestroy>(env, reflow); }
