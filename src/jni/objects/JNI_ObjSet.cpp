#include "com_kavello_sdf_ObjSet.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, sdf_ObjSet_Create) { return Call<QOX_ObjSetCreate>(env); }
NATIVE(void, sdf_ObjSet_Destroy, jlong set) { Call<QOX_ObjSetDestroy>(env, set); }
NATIVE(jlong, sdf_ObjSet_CreateName, jlong set, jstring name) { return Call<QOX_ObjSetCreateName>(env, set, name); }
NATIVE(jlong, sdf_ObjSet_CreateArray, jlong set) { return Call<QOX_ObjSetCreateArray>(env, set); }
NATIVE(jlong, sdf_ObjSet_CreateBool, jlong set, jboolean value) { return Call<QOX_ObjSetCreateBool>(env, set, value); }
NATIVE(jlong, sdf_ObjSet_CreateDict, jlong set) { return Call<QOX_ObjSetCreateDict>(env, set); }
NATIVE(jlong, sdf_ObjSet_CreateNull, jlong set) { return Call<QOX_ObjSetCreateNull>(env, set); }
NATIVE(jlong, sdf_ObjSet_CreateNumber, jlong set, jdouble value) {
  return Call<QOX_ObjSetCreateNumber>(env, set, value);
}
NATIVE(jlong, sdf_ObjSet_CreateString, jlong set, jstring text) { return Call<QOX_ObjSetCreateString>(env, set, text); }
NATIVE(jlong, sdf_ObjSet_CreateFromJson, jlong set, jstring json) {
  return Call<QOX_ObjSetCreateFromJson>(env, set, json);
}
