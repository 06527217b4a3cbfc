/*
 * Lets Java check a role map and look up the direct mapping of a structure type, with one C call
 * for each.
 */
#include "com_kavello_pdf_struct_RoleMap.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jboolean, pdf_struct_RoleMap_IsValid, jlong map) { return Call<QOX_RoleMapIsValid>(env, map); }
NATIVE(jstring, pdf_struct_RoleMap_GetDirectMap, jlong map, jstring type) {
  return Call<QOX_RoleMapGetDirectMap>(env, map, type);
}
