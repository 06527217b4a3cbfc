/*
 * Makes push button widgets from a field name or from a field handle, each way having its own
 * library function.
 */
#include "com_kavello_pdf_annots_PushButtonWidget.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_annots_PushButtonWidget_Create__JJLjava_lang_String_2, jlong doc, jlong position,
       jstring field_name) {
  return Call<QOX_PushButtonWidgetCreate>(env, doc, position, field_name);
}
NATIVE(jlong, pdf_annots_PushButtonWidget_Create__JJJ, jlong doc, jlong position, jlong field) {
  return Call<QOX_PushButtonWidgetCreateWithField>(env, doc, position, field);
}
