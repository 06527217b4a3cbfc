/*
 * Passes each native method of the Java check box to one library function through Call, with
 * objects going across as jlong handles.
 */
#include "com_kavello_pdf_annots_CheckBoxWidget.h"
#include "jni/frame/Call.h"

using namespace qox::java;

// Create is overloaded in Java, so JNI adds the argument types to the name.
NATIVE(jlong, pdf_annots_CheckBoxWidget_Create__JJLjava_lang_String_2, jlong doc, jlong position, jstring field_name) {
  return Call<QOX_CheckBoxWidgetCreate>(env, doc, position, field_name);
}
NATIVE(jlong, pdf_annots_CheckBoxWidget_Create__JJJ, jlong doc, jlong position, jlong field) {
  return Call<QOX_CheckBoxWidgetCreateWithField>(env, doc, position, field);
}
NATIVE(jboolean, pdf_annots_CheckBoxWidget_IsChecked, jlong widget) {
  return Call<QOX_CheckBoxWidgetIsChecked>(env, widget);
}
NATIVE(void, pdf_annots_CheckBoxWidget_SetChecked, jlong widget, jboolean checked) {
  Call<QOX_CheckBoxWidgetSetChecked>(env, widget, checked);
}
