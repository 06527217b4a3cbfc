/*
 * Replaces text and images on PDF pages. The replacer handle collects the replacements first, and
 * Process then applies them to the page it is given, so the Add calls and SetMatchStrings have to
 * come before it.
 */
#include "com_kavello_pdf_ContentReplacer.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_ContentReplacer_ContentReplacerCreate) { return Call<QOX_ContentReplacerCreate>(env); }
NATIVE(void, pdf_ContentReplacer_ContentReplacerDestroy, jlong replacer) {
  Call<QOX_ContentReplacerDestroy>(env, replacer);
}
NATIVE(void, pdf_ContentReplacer_AddString, jlong replacer, jstring template_text, jstring replacement_text) {
  Call<QOX_ContentReplacer_AddString>(env, replacer, template_text, replacement_text);
}
// Sets the start and end strings that mark a template in the page, for use with the strings from
// AddString.
NATIVE(void, pdf_ContentReplacer_SetMatchStrings, jlong replacer, jstring start_str, jstring end_str) {
  Call<QOX_ContentReplacer_SetMatchStrings>(env, replacer, start_str, end_str);
}
// The target is a region handle, not a string to look for, and the same holds for AddImage.
NATIVE(void, pdf_ContentReplacer_AddText, jlong replacer, jlong target_region, jstring replacement_text) {
  Call<QOX_ContentReplacer_AddText>(env, replacer, target_region, replacement_text);
}
NATIVE(void, pdf_ContentReplacer_AddImage, jlong replacer, jlong target_region, jlong replacement_image) {
  Call<QOX_ContentReplacer_AddImage>(env, replacer, target_region, replacement_image);
}
NATIVE(void, pdf_ContentReplacer_Process, jlong replacer, jlong page) {
  Call<QOX_ContentReplacer_Process>(env, replacer, page);
}
