/*
 * Works on a group of radio buttons through a jlong handle, which either Create function returns
 * and Destroy ends. Buttons are added to the group first and can then be put on a page together.
 */
#include "com_kavello_pdf_annots_RadioButtonGroup.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_annots_RadioButtonGroup_CreateFromField, jlong field) {
  return Call<QOX_RadioButtonGroupCreateFromField>(env, field);
}
NATIVE(jlong, pdf_annots_RadioButtonGroup_Create, jlong doc, jstring field_name) {
  return Call<QOX_RadioButtonGroupCreate>(env, doc, field_name);
}
// The handle must not be used in the other calls after this.
NATIVE(void, pdf_annots_RadioButtonGroup_Destroy, jlong group) { Call<QOX_RadioButtonGroupDestroy>(env, group); }
NATIVE(jlong, pdf_annots_RadioButtonGroup_Add, jlong group, jlong position, jstring on_state) {
  return Call<QOX_RadioButtonGroupAdd>(env, group, position, on_state);
}
NATIVE(jint, pdf_annots_RadioButtonGroup_GetNumButtons, jlong group) {
  return Call<QOX_RadioButtonGroupGetNumButtons>(env, group);
}
// The index goes to the library unchanged; GetNumButtons gives the number of buttons.
NATIVE(jlong, pdf_annots_RadioButtonGroup_GetButton, jlong group, jint index) {
  return Call<QOX_RadioButtonGroupGetButton>(env, group, index);
}
NATIVE(jlong, pdf_annots_RadioButtonGroup_GetField, jlong group) {
  return Call<QOX_RadioButtonGroupGetField>(env, group);
}
NATIVE(void, pdf_annots_RadioButtonGroup_AddGroupButtonsToPage, jlong group, jlong page) {
  Call<QOX_RadioButtonGroupAddGroupButtonsToPage>(env, group, page);
}
