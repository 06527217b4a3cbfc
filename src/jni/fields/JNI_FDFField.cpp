#include "com_kavello_fdf_FDFField.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, fdf_FDFField_FDFFieldCreate, jlong field, jlong fields) {
  return Call<QOX_FDFFieldCreate>(env, field, fields);
}
NATIVE(jlong, fdf_FDFField_GetValue, jlong field) { return Call<QOX_FDFFieldGetValue>(env, field); }
NATIVE(void, fdf_FDFField_SetValue, jlong field, jlong value) { Call<QOX_FDFFieldSetValue>(env, field, value); }
NATIVE(jstring, fdf_FDFField_GetName, jlong field) { return Call<QOX_FDFFieldGetName>(env, field); }
NATIVE(jstring, fdf_FDFField_GetPartialName, jlong field) { return Call<QOX_FDFFieldGetPartialName>(env, field); }
NATIVE(jlong, fdf_FDFField_GetSDFObj, jlong field) { return Call<QOX_FDFFieldGetSDFObj>(env, field); }
NATIVE(jlong, fdf_FDFField_FindAttribute, jlong field, jstring key) {
  return Call<QOX_FDFFieldFindAttribute>(env, field, key);
}
NATIVE(void, fdf_FDFField_Destroy, jlong field) { delete reinterpret_cast<QOX_FDFField*>(field); }
