#include "com_kavello_pdf_ocg_Group.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_ocg_Group_Create, jlong doc, jstring name) { return Call<QOX_OCGCreate>(env, doc, name); }
NATIVE(jboolean, pdf_ocg_Group_IsValid, jlong group) { return Call<QOX_OCGIsValid>(env, group); }
NATIVE(jstring, pdf_ocg_Group_GetName, jlong group) { return Call<QOX_OCGGetName>(env, group); }
NATIVE(void, pdf_ocg_Group_SetName, jlong group, jstring name) { Call<QOX_OCGSetName>(env, group, name); }
NATIVE(jlong, pdf_ocg_Group_GetIntent, jlong group) { return Call<QOX_OCGGetIntent>(env, group); }
NATIVE(void, pdf_ocg_Group_SetIntent, jlong group, jlong intent) { Call<QOX_OCGSetIntent>(env, group, intent); }
NATIVE(jboolean, pdf_ocg_Group_HasUsage, jlong group) { return Call<QOX_OCGHasUsage>(env, group); }
NATIVE(jlong, pdf_ocg_Group_GetUsage, jlong group, jstring key) { return Call<QOX_OCGGetUsage>(env, group, key); }
NATIVE(jboolean, pdf_ocg_Group_GetCurrentState, jlong group, jlong context) {
  return Call<QOX_OCGGetCurrentState>(env, group, context);
}
NATIVE(void, pdf_ocg_Group_SetCurrentState, jlong group, jlong context, jboolean on) {
  Call<QOX_OCGSetCurrentState>(env, group, context, on);
}
NATIVE(jboolean, pdf_ocg_Group_GetInitialState, jlong group, jlong config) {
  return Call<QOX_OCGGetInitialState>(env, group, config);
}
NATIVE(void, pdf_ocg_Group_SetInitialState, jlong group, jlong config, jboolean on) {
  Call<QOX_OCGSetInitialState>(env, group, config, on);
}
NATIVE(jboolean, pdf_ocg_Group_IsLocked, jlong group, jlong config) {
  return Call<QOX_OCGIsLocked>(env, group, config);
}
NATIVE(void, pdf_ocg_Group_SetLocked, jlong group, jlong config, jboolean locked) {
  Call<QOX_OCGSetLocked>(env, group, config, locked);
}
