#include "com_kavello_sdf_Obj.h"
#include "jni/frame/Call.h"
#include "sdf/objects/Obj.h"
#include "sdf/security/DocSecurity.h"

using namespace qox;
using namespace qox::java;

using SDF::Obj;

NATIVE(jint, sdf_Obj_GetType, jlong obj) { return Call<QOX_ObjGetType>(env, obj); }
NATIVE(jboolean, sdf_Obj_IsNull, jlong obj) { return Call<QOX_ObjIsNull>(env, obj); }
NATIVE(jboolean, sdf_Obj_IsBool, jlong obj) { return Call<QOX_ObjIsBool>(env, obj); }
NATIVE(jboolean, sdf_Obj_IsNumber, jlong obj) { return Call<QOX_ObjIsNumber>(env, obj); }
NATIVE(jboolean, sdf_Obj_IsName, jlong obj) { return Call<QOX_ObjIsName>(env, obj); }
NATIVE(jboolean, sdf_Obj_IsString, jlong obj) { return Call<QOX_ObjIsString>(env, obj); }
NATIVE(jboolean, sdf_Obj_IsDict, jlong obj) { return Call<QOX_ObjIsDict>(env, obj); }
NATIVE(jboolean, sdf_Obj_IsArray, jlong obj) { return Call<QOX_ObjIsArray>(env, obj); }
NATIVE(jboolean, sdf_Obj_IsStream, jlong obj) { return Call<QOX_ObjIsStream>(env, obj); }
NATIVE(jboolean, sdf_Obj_IsContainer, jlong obj) { return Call<QOX_ObjIsContainer>(env, obj); }
NATIVE(jlong, sdf_Obj_GetDoc, jlong obj) { return Call<QOX_ObjGetDoc>(env, obj); }
NATIVE(void, sdf_Obj_Write, jlong obj, jlong writer) { Call<QOX_ObjWrite>(env, obj, writer); }
NATIVE(jboolean, sdf_Obj_IsEqual, jlong obj, jlong other) { return Call<QOX_ObjIsEqual>(env, obj, other); }
NATIVE(jlong, sdf_Obj_Size, jlong obj) { return Call<QOX_ObjSize>(env, obj); }
NATIVE(jboolean, sdf_Obj_IsIndirect, jlong obj) { return Call<QOX_ObjIsIndirect>(env, obj); }
NATIVE(jlong, sdf_Obj_GetObjNum, jlong obj) { return Call<QOX_ObjGetObjNum>(env, obj); }
NATIVE(jint, sdf_Obj_GetGenNum, jlong obj) { return Call<QOX_ObjGetGenNum>(env, obj); }
NATIVE(jlong, sdf_Obj_GetOffset, jlong obj) { return Call<QOX_ObjGetOffset>(env, obj); }
NATIVE(jboolean, sdf_Obj_IsFree, jlong obj) { return Call<QOX_ObjIsFree>(env, obj); }
NATIVE(jboolean, sdf_Obj_IsLoaded, jlong obj) { return Call<QOX_ObjIsLoaded>(env, obj); }
NATIVE(void, sdf_Obj_SetMark, jlong obj, jboolean mark) { Call<QOX_ObjSetMark>(env, obj, mark); }
NATIVE(jboolean, sdf_Obj_IsMarked, jlong obj) { return Call<QOX_ObjIsMarked>(env, obj); }
NATIVE(jboolean, sdf_Obj_GetBool, jlong obj) { return Call<QOX_ObjGetBool>(env, obj); }
NATIVE(void, sdf_Obj_SetBool, jlong obj, jboolean value) { Call<QOX_ObjSetBool>(env, obj, value); }
NATIVE(jdouble, sdf_Obj_GetNumber, jlong obj) { return Call<QOX_ObjGetNumber>(env, obj); }
NATIVE(void, sdf_Obj_SetNumber, jlong obj, jdouble value) { Call<QOX_ObjSetNumber>(env, obj, value); }
NATIVE(jstring, sdf_Obj_GetName, jlong obj) { return Call<QOX_ObjGetName>(env, obj); }
NATIVE(void, sdf_Obj_SetName, jlong obj, jstring name) { Call<QOX_ObjSetName>(env, obj, name); }
NATIVE(jbyteArray, sdf_Obj_GetBuffer, jlong obj) {
  return Enter(env, [&] {
    Obj& string = api::Unwrap<Obj>(reinterpret_cast<QOX_Obj>(obj));
    return NewArray(env, std::span(string.GetBuffer(), string.Size()));
  });
}
NATIVE(jbyteArray, sdf_Obj_GetRawBuffer, jlong obj) { return CallFor<jbyteArray, QOX_ObjGetRawBuffer>(env, obj); }
NATIVE(jstring, sdf_Obj_GetAsPDFText, jlong obj) {
  return Enter(env, [&] {
    Obj& text = api::Unwrap<Obj>(reinterpret_cast<QOX_Obj>(obj));
    SDF::RequireTexts(&text);
    return NewString(env, text.GetAsPDFText());
  });
}
NATIVE(void, sdf_Obj_SetString__J_3B, jlong obj, jbyteArray value) { Call<QOX_ObjSetString>(env, obj, value); }
NATIVE(void, sdf_Obj_SetString__JLjava_lang_String_2, jlong obj, jstring value) {
  Call<QOX_ObjSetUString>(env, obj, value);
}
NATIVE(jlong, sdf_Obj_GetDictIterator, jlong obj) { return Call<QOX_ObjGetDictIterator>(env, obj); }
NATIVE(jlong, sdf_Obj_Find, jlong obj, jstring key) { return Call<QOX_ObjFind>(env, obj, key); }
NATIVE(jlong, sdf_Obj_FindObj, jlong obj, jstring key) { return Call<QOX_ObjFindObj>(env, obj, key); }
NATIVE(jlong, sdf_Obj_Get, jlong obj, jstring key) { return Call<QOX_ObjGet>(env, obj, key); }
NATIVE(jlong, sdf_Obj_PutName, jlong obj, jstring key, jstring name) {
  return Call<QOX_ObjPutName>(env, obj, key, name);
}
NATIVE(jlong, sdf_Obj_PutArray, jlong obj, jstring key) { return Call<QOX_ObjPutArray>(env, obj, key); }
NATIVE(jlong, sdf_Obj_PutBool, jlong obj, jstring key, jboolean value) {
  return Call<QOX_ObjPutBool>(env, obj, key, value);
}
NATIVE(jlong, sdf_Obj_PutDict, jlong obj, jstring key) { return Call<QOX_ObjPutDict>(env, obj, key); }
NATIVE(jlong, sdf_Obj_PutNumber, jlong obj, jstring key, jdouble value) {
  return Call<QOX_ObjPutNumber>(env, obj, key, value);
}
NATIVE(jlong, sdf_Obj_PutString__JLjava_lang_String_2Ljava_lang_String_2, jlong obj, jstring key, jstring bytes) {
  return Call<QOX_ObjPutString>(env, obj, key, bytes);
}
NATIVE(jlong, sdf_Obj_PutString__JLjava_lang_String_2_3B, jlong obj, jstring key, jbyteArray bytes) {
  return Call<QOX_ObjPutStringWithSize>(env, obj, key, bytes);
}
NATIVE(jlong, sdf_Obj_PutText, jlong obj, jstring key, jstring text) {
  return Call<QOX_ObjPutText>(env, obj, key, text);
}
NATIVE(void, sdf_Obj_PutNull, jlong obj, jstring key) { Call<QOX_ObjPutNull>(env, obj, key); }
NATIVE(jlong, sdf_Obj_Put, jlong obj, jstring key, jlong value) { return Call<QOX_ObjPut>(env, obj, key, value); }
NATIVE(jlong, sdf_Obj_PutRect, jlong obj, jstring key, jdouble x1, jdouble y1, jdouble x2, jdouble y2) {
  return Call<QOX_ObjPutRect>(env, obj, key, x1, y1, x2, y2);
}
NATIVE(jlong, sdf_Obj_PutMatrix, jlong obj, jstring key, jlong matrix) {
  return Call<QOX_ObjPutMatrix>(env, obj, key, matrix);
}
NATIVE(void, sdf_Obj_Erase__JLjava_lang_String_2, jlong obj, jstring key) { Call<QOX_ObjEraseFromKey>(env, obj, key); }
NATIVE(void, sdf_Obj_Erase__JJ, jlong obj, jlong position) { Call<QOX_ObjErase>(env, obj, position); }
NATIVE(jboolean, sdf_Obj_Rename, jlong obj, jstring old_key, jstring new_key) {
  return Call<QOX_ObjRename>(env, obj, old_key, new_key);
}
NATIVE(jlong, sdf_Obj_GetAt, jlong obj, jint index) { return Call<QOX_ObjGetAt>(env, obj, index); }
NATIVE(void, sdf_Obj_EraseAt, jlong obj, jint index) { Call<QOX_ObjEraseAt>(env, obj, index); }
NATIVE(jlong, sdf_Obj_InsertName, jlong obj, jint index, jstring name) {
  return Call<QOX_ObjInsertName>(env, obj, index, name);
}
NATIVE(jlong, sdf_Obj_InsertArray, jlong obj, jint index) { return Call<QOX_ObjInsertArray>(env, obj, index); }
NATIVE(jlong, sdf_Obj_InsertBool, jlong obj, jint index, jboolean value) {
  return Call<QOX_ObjInsertBool>(env, obj, index, value);
}
NATIVE(jlong, sdf_Obj_InsertDict, jlong obj, jint index) { return Call<QOX_ObjInsertDict>(env, obj, index); }
NATIVE(jlong, sdf_Obj_InsertNumber, jlong obj, jint index, jdouble value) {
  return Call<QOX_ObjInsertNumber>(env, obj, index, value);
}
NATIVE(jlong, sdf_Obj_InsertString__JILjava_lang_String_2, jlong obj, jint index, jstring bytes) {
  return Call<QOX_ObjInsertString>(env, obj, index, bytes);
}
NATIVE(jlong, sdf_Obj_InsertString__JI_3B, jlong obj, jint index, jbyteArray bytes) {
  return Call<QOX_ObjInsertStringWithSize>(env, obj, index, bytes);
}
NATIVE(jlong, sdf_Obj_InsertText, jlong obj, jint index, jstring text) {
  return Call<QOX_ObjInsertText>(env, obj, index, text);
}
NATIVE(jlong, sdf_Obj_InsertNull, jlong obj, jint index) { return Call<QOX_ObjInsertNull>(env, obj, index); }
NATIVE(jlong, sdf_Obj_Insert, jlong obj, jint index, jlong value) {
  return Call<QOX_ObjInsert>(env, obj, index, value);
}
NATIVE(jlong, sdf_Obj_InsertRect, jlong obj, jint index, jdouble x1, jdouble y1, jdouble x2, jdouble y2) {
  return Call<QOX_ObjInsertRect>(env, obj, index, x1, y1, x2, y2);
}
NATIVE(jlong, sdf_Obj_InsertMatrix, jlong obj, jint index, jlong matrix) {
  return Call<QOX_ObjInsertMatrix>(env, obj, index, matrix);
}
NATIVE(jlong, sdf_Obj_PushBackName, jlong obj, jstring name) { return Call<QOX_ObjPushBackName>(env, obj, name); }
NATIVE(jlong, sdf_Obj_PushBackArray, jlong obj) { return Call<QOX_ObjPushBackArray>(env, obj); }
NATIVE(jlong, sdf_Obj_PushBackBool, jlong obj, jboolean value) { return Call<QOX_ObjPushBackBool>(env, obj, value); }
NATIVE(jlong, sdf_Obj_PushBackDict, jlong obj) { return Call<QOX_ObjPushBackDict>(env, obj); }
NATIVE(jlong, sdf_Obj_PushBackNumber, jlong obj, jdouble value) { return Call<QOX_ObjPushBackNumber>(env, obj, value); }
NATIVE(jlong, sdf_Obj_PushBackString__JLjava_lang_String_2, jlong obj, jstring bytes) {
  return Call<QOX_ObjPushBackString>(env, obj, bytes);
}
NATIVE(jlong, sdf_Obj_PushBackString__J_3B, jlong obj, jbyteArray bytes) {
  return Call<QOX_ObjPushBackStringWithSize>(env, obj, bytes);
}
NATIVE(jlong, sdf_Obj_PushBackText, jlong obj, jstring text) { return Call<QOX_ObjPushBackText>(env, obj, text); }
NATIVE(jlong, sdf_Obj_PushBackNull, jlong obj) { return Call<QOX_ObjPushBackNull>(env, obj); }
NATIVE(jlong, sdf_Obj_PushBack, jlong obj, jlong value) { return Call<QOX_ObjPushBack>(env, obj, value); }
NATIVE(jlong, sdf_Obj_PushBackRect, jlong obj, jdouble x1, jdouble y1, jdouble x2, jdouble y2) {
  return Call<QOX_ObjPushBackRect>(env, obj, x1, y1, x2, y2);
}
NATIVE(jlong, sdf_Obj_PushBackMatrix, jlong obj, jlong matrix) { return Call<QOX_ObjPushBackMatrix>(env, obj, matrix); }
NATIVE(jlong, sdf_Obj_GetRawStreamLength, jlong obj) { return Call<QOX_ObjGetRawStreamLength>(env, obj); }
NATIVE(jlong, sdf_Obj_GetRawStream, jlong obj, jboolean decrypt) {
  return Call<QOX_ObjGetRawStream>(env, obj, decrypt);
}
NATIVE(jlong, sdf_Obj_GetDecodedStream, jlong obj) { return Call<QOX_ObjGetDecodedStream>(env, obj); }
NATIVE(void, sdf_Obj_SetStreamData, jlong obj, jbyteArray data, jlong encoders) {
  Call<QOX_ObjSetStreamDataWithFilter>(env, obj, data, encoders);
}
