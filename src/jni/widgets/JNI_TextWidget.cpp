/*
 * Makes text widgets and reads or sets their text, passing each call to one library function.
 */
#include "com_kavello_pdf_annots_TextWidget.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_annots_TextWidget_Create__JJLjava_lang_String_2, jlong doc, jlong position, jstring field_name) {
  return Call<QOX_TextWidgetCreate>(env, doc, position, field_name);
}
// Takes a field handle where the other overload takes a name; the suffix tells JNI which is which.
NATIVE(jlong, pdf_annots_TextWidget_Create__JJJ, jlong doc, jlong position, jlong field) {
  return Call<QOX_TextWidgetCreateWithField>(env, doc, position, field);
}
NATIVE(void, pdf_annots_TextWidget_SetText, jlong widget, jstring text) {
  Call<QOX_TextWidgetSetText>(env, widget, text);
}
NATIVE(jstring, pdf_annots_TextWidget_GetText, jlong widget) { return Call<QOX_TextWidgetGetText>(env, widget); }
