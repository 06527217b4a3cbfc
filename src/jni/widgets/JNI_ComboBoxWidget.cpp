/*
 * Passes each native method of the Java combo box to one library function, with the widget as a
 * jlong handle and options as strings or arrays of strings. Nothing is kept here between calls.
 */
#include "com_kavello_pdf_annots_ComboBoxWidget.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_annots_ComboBoxWidget_Create__JJLjava_lang_String_2, jlong doc, jlong position, jstring field_name) {
  return Call<QOX_ComboBoxWidgetCreate>(env, doc, position, field_name);
}
// This overload takes the handle of a field in place of a name and goes to a different library
// function.
NATIVE(jlong, pdf_annots_ComboBoxWidget_Create__JJJ, jlong doc, jlong position, jlong field) {
  return Call<QOX_ComboBoxWidgetCreateWithField>(env, doc, position, field);
}
NATIVE(void, pdf_annots_ComboBoxWidget_AddOption, jlong widget, jstring option) {
  Call<QOX_ComboBoxWidgetAddOption>(env, widget, option);
}
NATIVE(void, pdf_annots_ComboBoxWidget_AddOptions, jlong widget, jobjectArray options) {
  Call<QOX_ComboBoxWidgetAddOptions>(env, widget, options);
}
// CallFor is told the Java result type outright, here an array.
NATIVE(jobjectArray, pdf_annots_ComboBoxWidget_GetOptions, jlong widget) {
  return CallFor<jobjectArray, QOX_ComboBoxWidgetGetOptions>(env, widget);
}
NATIVE(void, pdf_annots_ComboBoxWidget_ReplaceOptions, jlong widget, jobjectArray options) {
  Call<QOX_ComboBoxWidgetReplaceOptions>(env, widget, options);
}
NATIVE(void, pdf_annots_ComboBoxWidget_RemoveOption, jlong widget, jstring option) {
  Call<QOX_ComboBoxWidgetRemoveOption>(env, widget, option);
}
NATIVE(jstring, pdf_annots_ComboBoxWidget_GetSelectedOption, jlong widget) {
  return Call<QOX_ComboBoxWidgetGetSelectedOption>(env, widget);
}
// The selection is a single string, unlike that of a list box.
NATIVE(void, pdf_annots_ComboBoxWidget_SetSelectedOption, jlong widget, jstring option) {
  Call<QOX_ComboBoxWidgetSetSelectedOption>(env, widget, option);
}
