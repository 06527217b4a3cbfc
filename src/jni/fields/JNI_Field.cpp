#include "com_kavello_pdf_Field.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_Field_FieldCreate, jlong field_dict) { return Call<QOX_FieldCreate>(env, field_dict); }
NATIVE(void, pdf_Field_Destroy, jlong field) {
  Call<QOX_FieldDestroy>(env, field);  // what the record keeps
  delete reinterpret_cast<QOX_Field*>(field);
}
NATIVE(jboolean, pdf_Field_IsValid, jlong field) { return Call<QOX_FieldIsValid>(env, field); }
NATIVE(jint, pdf_Field_GetType, jlong field) { return Call<QOX_FieldGetType>(env, field); }
NATIVE(jlong, pdf_Field_GetSDFObj, jlong field) { return Call<QOX_FieldGetSDFObj>(env, field); }
NATIVE(jboolean, pdf_Field_IsAnnot, jlong field) { return Call<QOX_FieldIsAnnot>(env, field); }
NATIVE(jstring, pdf_Field_GetName, jlong field) { return Call<QOX_FieldGetName>(env, field); }
NATIVE(jstring, pdf_Field_GetPartialName, jlong field) { return Call<QOX_FieldGetPartialName>(env, field); }
NATIVE(void, pdf_Field_Rename, jlong field, jstring new_name) { Call<QOX_FieldRename>(env, field, new_name); }
NATIVE(jlong, pdf_Field_GetValue, jlong field) { return Call<QOX_FieldGetValue>(env, field); }
NATIVE(jstring, pdf_Field_GetValueAsString, jlong field) { return Call<QOX_FieldGetValueAsString>(env, field); }
NATIVE(jboolean, pdf_Field_GetValueAsBool, jlong field) { return Call<QOX_FieldGetValueAsBool>(env, field); }
NATIVE(jlong, pdf_Field_GetDefaultValue, jlong field) { return Call<QOX_FieldGetDefaultValue>(env, field); }
NATIVE(jstring, pdf_Field_GetDefaultValueAsString, jlong field) {
  return Call<QOX_FieldGetDefaultValueAsString>(env, field);
}
NATIVE(jlong, pdf_Field_SetValue__JJ, jlong field, jlong value) { return Call<QOX_FieldSetValue>(env, field, value); }
NATIVE(jlong, pdf_Field_SetValue__JLjava_lang_String_2, jlong field, jstring value) {
  return Call<QOX_FieldSetValueAsString>(env, field, value);
}
NATIVE(jlong, pdf_Field_SetValue__JZ, jlong field, jboolean value) {
  return Call<QOX_FieldSetValueAsBool>(env, field, value);
}
NATIVE(jlong, pdf_Field_GetTriggerAction, jlong field, jint trigger) {
  return Call<QOX_FieldGetTriggerAction>(env, field, trigger);
}
NATIVE(jlong, pdf_Field_UseSignatureHandler, jlong field, jlong handler) {
  return Call<QOX_FieldUseSignatureHandler>(env, field, handler);
}
NATIVE(jboolean, pdf_Field_IsLockedByDigitalSignature, jlong field) {
  return Call<QOX_FieldIsLockedByDigitalSignature>(env, field);
}
NATIVE(jboolean, pdf_Field_GetFlag, jlong field, jint flag) { return Call<QOX_FieldGetFlag>(env, field, flag); }
NATIVE(void, pdf_Field_SetFlag, jlong field, jint flag, jboolean value) {
  Call<QOX_FieldSetFlag>(env, field, flag, value);
}
NATIVE(jint, pdf_Field_GetJustification, jlong field) { return Call<QOX_FieldGetJustification>(env, field); }
NATIVE(void, pdf_Field_SetJustification, jlong field, jint justification) {
  Call<QOX_FieldSetJustification>(env, field, justification);
}
NATIVE(jint, pdf_Field_GetMaxLen, jlong field) { return Call<QOX_FieldGetMaxLen>(env, field); }
NATIVE(void, pdf_Field_SetMaxLen, jlong field, jint max_len) { Call<QOX_FieldSetMaxLen>(env, field, max_len); }
NATIVE(jint, pdf_Field_GetOptCount, jlong field) { return Call<QOX_FieldGetOptCount>(env, field); }
NATIVE(jstring, pdf_Field_GetOpt, jlong field, jint index) { return Call<QOX_FieldGetOpt>(env, field, index); }
NATIVE(jlong, pdf_Field_FindInheritedAttribute, jlong field, jstring attribute) {
  return Call<QOX_FieldFindInheritedAttribute>(env, field, attribute);
}
NATIVE(jlong, pdf_Field_GetDefaultAppearance, jlong field) { return Call<QOX_FieldGetDefaultAppearance>(env, field); }
NATIVE(void, pdf_Field_RefreshAppearance, jlong field) { Call<QOX_FieldRefreshAppearance>(env, field); }
NATIVE(void, pdf_Field_EraseAppearance, jlong field) { Call<QOX_FieldEraseAppearance>(env, field); }
NATIVE(jlong, pdf_Field_GetUpdateRect, jlong field) { return Call<QOX_FieldGetUpdateRect>(env, field); }
NATIVE(void, pdf_Field_Flatten, jlong field, jlong page) { Call<QOX_FieldFlatten>(env, field, page); }
