#include "com_kavello_pdf_ocg_Config.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_ocg_Config_Create, jlong doc, jboolean default_config) {
  return Call<QOX_OCGConfigCreate>(env, doc, default_config);
}
NATIVE(jstring, pdf_ocg_Config_GetName, jlong config) { return Call<QOX_OCGConfigGetName>(env, config); }
NATIVE(jstring, pdf_ocg_Config_GetCreator, jlong config) { return Call<QOX_OCGConfigGetCreator>(env, config); }
NATIVE(void, pdf_ocg_Config_SetName, jlong config, jstring name) { Call<QOX_OCGConfigSetName>(env, config, name); }
NATIVE(void, pdf_ocg_Config_SetCreator, jlong config, jstring creator) {
  Call<QOX_OCGConfigSetCreator>(env, config, creator);
}
NATIVE(jstring, pdf_ocg_Config_GetInitBaseState, jlong config) {
  return Call<QOX_OCGConfigGetInitBaseState>(env, config);
}
NATIVE(void, pdf_ocg_Config_SetInitBaseState, jlong config, jstring state) {
  Call<QOX_OCGConfigSetInitBaseState>(env, config, state);
}
NATIVE(jlong, pdf_ocg_Config_GetInitOnStates, jlong config) { return Call<QOX_OCGConfigGetInitOnStates>(env, config); }
NATIVE(void, pdf_ocg_Config_SetInitOnStates, jlong config, jlong groups) {
  Call<QOX_OCGConfigSetInitOnStates>(env, config, groups);
}
NATIVE(jlong, pdf_ocg_Config_GetInitOffStates, jlong config) {
  return Call<QOX_OCGConfigGetInitOffStates>(env, config);
}
NATIVE(void, pdf_ocg_Config_SetInitOffStates, jlong config, jlong groups) {
  Call<QOX_OCGConfigSetInitOffStates>(env, config, groups);
}
NATIVE(jlong, pdf_ocg_Config_GetIntent, jlong config) { return Call<QOX_OCGConfigGetIntent>(env, config); }
NATIVE(void, pdf_ocg_Config_SetIntent, jlong config, jlong intent) {
  Call<QOX_OCGConfigSetIntent>(env, config, intent);
}
NATIVE(jlong, pdf_ocg_Config_GetLockedOCGs, jlong config) { return Call<QOX_OCGConfigGetLockedOCGs>(env, config); }
NATIVE(void, pdf_ocg_Config_SetLockedOCGs, jlong config, jlong groups) {
  Call<QOX_OCGConfigSetLockedOCGs>(env, config, groups);
}
NATIVE(jlong, pdf_ocg_Config_GetOrder, jlong config) { return Call<QOX_OCGConfigGetOrder>(env, config); }
NATIVE(void, pdf_ocg_Config_SetOrder, jlong config, jlong order) { Call<QOX_OCGConfigSetOrder>(env, config, order); }
NATIVE(jlong, pdf_ocg_Config_GetRBGroups, jlong config) { return Call<QOX_OCGConfigGetRBGroups>(env, config); }
NATIVE(void, pdf_ocg_Config_SetRBGroups, jlong config, jlong groups) {
  Call<QOX_OCGConfigSetRBGroups>(env, config, groups);
}
