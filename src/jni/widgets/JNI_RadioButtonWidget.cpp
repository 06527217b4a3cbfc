/*
 * Reads and switches on one radio button by its widget handle, and gets its group; no call here
 * switches a button off.
 */
#include "com_kavello_pdf_annots_RadioButtonWidget.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jboolean, pdf_annots_RadioButtonWidget_IsEnabled, jlong widget) {
  return Call<QOX_RadioButtonWidgetIsEnabled>(env, widget);
}
NATIVE(void, pdf_annots_RadioButtonWidget_EnableButton, jlong widget) {
  Call<QOX_RadioButtonWidgetEnableButton>(env, widget);
}
NATIVE(jlong, pdf_annots_RadioButtonWidget_GetGroup, jlong widget) {
  return Call<QOX_RadioButtonWidgetGetGroup>(env, widget);
}
