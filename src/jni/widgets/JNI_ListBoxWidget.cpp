/*
 * Passes each native method of the Java list box to one library function, with the widget as a
 * jlong handle. Options and the selection go across as Java arrays, and no state is kept here.
 */
#include "com_kavello_pdf_annots_ListBoxWidget.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_annots_ListBoxWidget_Create__JJLjava_lang_String_2, jlong doc, jlong position, jstring field_name) {
  return Call<QOX_ListBoxWidgetCreate>(env, doc, position, field_name);
}
// The last J in the name marks the overload that takes a field handle instead of a name.
NATIVE(jlong, pdf_annots_ListBoxWidget_Create__JJJ, jlong doc, jlong position, jlong field) {
  return Call<QOX_ListBoxWidgetCreateWithField>(env, doc, position, field);
}
NATIVE(void, pdf_annots_ListBoxWidget_AddOption, jlong widget, jstring option) {
  Call<QOX_ListBoxWidgetAddOption>(env, widget, option);
}
NATIVE(void, pdf_annots_ListBoxWidget_AddOptions, jlong widget, jobjectArray options) {
  Call<QOX_ListBoxWidgetAddOptions>(env, widget, options);
}
NATIVE(jobjectArray, pdf_annots_ListBoxWidget_GetOptions, jlong widget) {
  return CallFor<jobjectArray, QOX_ListBoxWidgetGetOptions>(env, widget);
}
NATIVE(void, pdf_annots_ListBoxWidget_ReplaceOptions, jlong widget, jobjectArray options) {
  Call<QOX_ListBoxWidgetReplaceOptions>(env, widget, options);
}
NATIVE(void, pdf_annots_ListBoxWidget_RemoveOption, jlong widget, jstring option) {
  Call<QOX_ListBoxWidgetRemoveOption>(env, widget, option);
}
// Several options can be selected, so the result is an array, and CallFor is given that type.
NATIVE(jobjectArray, pdf_annots_ListBoxWidget_GetSelectedOptions, jlong widget) {
  return CallFor<jobjectArray, QOX_ListBoxWidgetGetSelectedOptions>(env, widget);
}
NATIVE(void, pdf_annots_ListBoxWidget_SetSelectedOptions, jlong widget, jobjectArray options) {
  Call<QOX_ListBoxWidgetSetSelectedOptions>(env, widget, options);
}
