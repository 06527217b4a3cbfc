#include "com_kavello_sdf_SDFDoc.h"
#include "jni/frame/Call.h"
#include "jni/streams/MemoryStream.h"
#include "sdf/doc/Document.h"
#include "sdf/save/Save.h"

using namespace qox;
using namespace qox::java;

static std::span<const uint8_t> Save(JNIEnv* env, jlong doc, jlong flags, jstring header) {
  const std::string first_line = ReadUtf8(env, header);
  const uint8_t* data = nullptr;
  uint64_t size = 0;
  Check([&] {
    return QOX_SDFDocSaveMemory(reinterpret_cast<QOX_SDFDoc>(doc), &data, &size, static_cast<uint32_t>(flags), nullptr,
                                first_line.c_str());
  });
  return {data, size};
}

NATIVE(jlong, sdf_SDFDoc_SDFDocCreate__) { return Call<QOX_SDFDocCreate>(env); }
NATIVE(jlong, sdf_SDFDoc_SDFDocCreate__Ljava_lang_String_2, jstring path) {
  return Call<QOX_SDFDocCreateFromFileUString>(env, path);
}
NATIVE(jlong, sdf_SDFDoc_SDFDocCreate__J, jlong file) { return Call<QOX_SDFDocCreateFromFilter>(env, file); }
NATIVE(jlong, sdf_SDFDoc_SDFDocCreate___3B, jbyteArray data) {
  return Call<QOX_SDFDocCreateFromMemoryBuffer>(env, data);
}
NATIVE(void, sdf_SDFDoc_Destroy, jlong doc) { Call<QOX_SDFDocDestroy>(env, doc); }
NATIVE(jboolean, sdf_SDFDoc_IsModified, jlong doc) { return Call<QOX_SDFDocIsModified>(env, doc); }
NATIVE(jstring, sdf_SDFDoc_GetFileName, jlong doc) { return Call<QOX_SDFDocGetFileName>(env, doc); }
NATIVE(jboolean, sdf_SDFDoc_HasRepairedXRef, jlong doc) { return Call<QOX_SDFDocHasRepairedXRef>(env, doc); }
NATIVE(jboolean, sdf_SDFDoc_IsFullSaveRequired, jlong doc) { return Call<QOX_SDFDocIsFullSaveRequired>(env, doc); }
NATIVE(jlong, sdf_SDFDoc_XRefSize, jlong doc) { return Call<QOX_SDFDocXRefSize>(env, doc); }
NATIVE(jstring, sdf_SDFDoc_GetHeader, jlong doc) { return Call<QOX_SDFDocGetHeader>(env, doc); }
NATIVE(void, sdf_SDFDoc_EnableDiskCaching, jlong doc, jboolean enable) {
  Call<QOX_SDFDocEnableDiskCaching>(env, doc, enable);
}
NATIVE(jboolean, sdf_SDFDoc_IsLinearized, jlong doc) { return Call<QOX_SDFDocIsLinearized>(env, doc); }
NATIVE(jlong, sdf_SDFDoc_GetLinearizationDict, jlong doc) { return Call<QOX_SDFDocGetLinearizationDict>(env, doc); }
NATIVE(jlong, sdf_SDFDoc_GetHintStream, jlong doc) { return Call<QOX_SDFDocGetHintStream>(env, doc); }
NATIVE(jlong, sdf_SDFDoc_GetTrailer, jlong doc) { return Call<QOX_SDFDocGetTrailer>(env, doc); }
NATIVE(jlong, sdf_SDFDoc_GetObj, jlong doc, jlong number) { return Call<QOX_SDFDocGetObj>(env, doc, number); }
NATIVE(void, sdf_SDFDoc_ClearMarks, jlong doc) { Call<QOX_SDFDocClearMarks>(env, doc); }
NATIVE(void, sdf_SDFDoc_Swap, jlong doc, jlong number1, jlong number2) {
  Call<QOX_SDFDocSwap>(env, doc, number1, number2);
}
NATIVE(jlong, sdf_SDFDoc_ImportObj, jlong doc, jlong obj, jboolean deep) {
  return Call<QOX_SDFDocImportObj>(env, doc, obj, deep);
}
NATIVE(jlongArray, sdf_SDFDoc_ImportObjs, jlong doc, jlongArray objs, jlongArray excluded) {
  return Enter(env, [&] {
    const Elements<jlongArray> given(env, objs);
    const Elements<jlongArray> left_out(env, excluded);
    std::vector<QOX_Obj> copies(given.size);
    Check([&] {
      return QOX_SDFDocImportObjsWithExcludeList(
          reinterpret_cast<QOX_SDFDoc>(doc), reinterpret_cast<const QOX_Obj*>(given.data.get()), given.size,
          reinterpret_cast<const QOX_Obj*>(left_out.data.get()), left_out.size, copies.data());
    });
    env->SetLongArrayRegion(objs, 0, given.size, reinterpret_cast<const jlong*>(copies.data()));
    return objs;
  });
}
NATIVE(jlong, sdf_SDFDoc_CreateIndirectName, jlong doc, jstring name) {
  return Call<QOX_SDFDocCreateIndirectName>(env, doc, name);
}
NATIVE(jlong, sdf_SDFDoc_CreateIndirectArray, jlong doc) { return Call<QOX_SDFDocCreateIndirectArray>(env, doc); }
NATIVE(jlong, sdf_SDFDoc_CreateIndirectBool, jlong doc, jboolean value) {
  return Call<QOX_SDFDocCreateIndirectBool>(env, doc, value);
}
NATIVE(jlong, sdf_SDFDoc_CreateIndirectDict, jlong doc) { return Call<QOX_SDFDocCreateIndirectDict>(env, doc); }
NATIVE(jlong, sdf_SDFDoc_CreateIndirectNull, jlong doc) { return Call<QOX_SDFDocCreateIndirectNull>(env, doc); }
NATIVE(jlong, sdf_SDFDoc_CreateIndirectNumber, jlong doc, jdouble value) {
  return Call<QOX_SDFDocCreateIndirectNumber>(env, doc, value);
}
NATIVE(jlong, sdf_SDFDoc_CreateIndirectString__J_3B, jlong doc, jbyteArray data) {
  return Call<QOX_SDFDocCreateIndirectString>(env, doc, data);
}
NATIVE(jlong, sdf_SDFDoc_CreateIndirectString__JLjava_lang_String_2, jlong doc, jstring text) {
  return Call<QOX_SDFDocCreateIndirectStringFromUString>(env, doc, text);
}
NATIVE(jlong, sdf_SDFDoc_CreateIndirectStream__J_3BJ, jlong doc, jbyteArray data, jlong encoders) {
  return Call<QOX_SDFDocCreateIndirectStream>(env, doc, data, encoders);
}
NATIVE(jlong, sdf_SDFDoc_CreateIndirectStream__JJJ, jlong doc, jlong data, jlong encoders) {
  return Call<QOX_SDFDocCreateIndirectStreamFromFilter>(env, doc, data, encoders);
}
NATIVE(void, sdf_SDFDoc_Save__JLjava_lang_String_2JLcom_kavello_sdf_ProgressMonitor_2Ljava_lang_String_2, jlong doc,
       jstring path, jlong flags, jobject, jstring header) {
  Call<QOX_SDFDocSave>(env, doc, path, flags, jlong{0}, header);
}
NATIVE(jbyteArray, sdf_SDFDoc_Save__JJLcom_kavello_sdf_ProgressMonitor_2Ljava_lang_String_2, jlong doc, jlong flags,
       jobject, jstring header) {
  return Enter(env, [&] { return NewArray(env, Save(env, doc, flags, header)); });
}
NATIVE(jlongArray, sdf_SDFDoc_SaveStream, jlong doc, jlong flags, jobject, jstring header) {
  return Enter(env, [&] { return NewRange(env, doc, Save(env, doc, flags, header)); });
}
NATIVE(jboolean, sdf_SDFDoc_IsEncrypted, jlong doc) { return Call<QOX_SDFDocIsEncrypted>(env, doc); }
NATIVE(jboolean, sdf_SDFDoc_InitSecurityHandler, jlong doc, jlong custom_data) {
  return Call<QOX_SDFDocInitSecurityHandler>(env, doc, custom_data);
}
NATIVE(jboolean, sdf_SDFDoc_InitStdSecurityHandler, jlong doc, jstring password) {
  return Call<QOX_SDFDocInitStdSecurityHandlerUString>(env, doc, password);
}
NATIVE(jboolean, sdf_SDFDoc_InitStdSecurityHandlerBuffer, jlong doc, jbyteArray password) {
  return Call<QOX_SDFDocInitStdSecurityHandlerBuffer>(env, doc, password);
}
NATIVE(jlong, sdf_SDFDoc_GetSecurityHandler, jlong doc) { return Call<QOX_SDFDocGetSecurityHandler>(env, doc); }
NATIVE(void, sdf_SDFDoc_SetSecurityHandler, jlong doc, jlong handler) {
  Call<QOX_SDFDocSetSecurityHandler>(env, doc, handler);
}
NATIVE(void, sdf_SDFDoc_RemoveSecurity, jlong doc) { Call<QOX_SDFDocRemoveSecurity>(env, doc); }
NATIVE(void, sdf_SDFDoc_Lock, jlong doc) { Call<QOX_SDFDocLock>(env, doc); }
NATIVE(void, sdf_SDFDoc_Unlock, jlong doc) { Call<QOX_SDFDocUnlock>(env, doc); }
NATIVE(jboolean, sdf_SDFDoc_TryLock, jlong doc, jint milliseconds) {
  return Call<QOX_SDFDocTimedLock>(env, doc, milliseconds);
}
NATIVE(void, sdf_SDFDoc_LockRead, jlong doc) { Call<QOX_SDFDocLockRead>(env, doc); }
NATIVE(void, sdf_SDFDoc_UnlockRead, jlong doc) { Call<QOX_SDFDocUnlockRead>(env, doc); }
NATIVE(jboolean, sdf_SDFDoc_TryLockRead, jlong doc, jint milliseconds) {
  return Call<QOX_SDFDocTimedLockRead>(env, doc, milliseconds);
}
NATIVE(jlong, sdf_SDFDoc_MemStreamCreateMemFilt, jlong buffer_size) {
  return Call<QOX_FilterCreateMemoryFilter>(env, buffer_size, jboolean{false});
}
NATIVE(void, sdf_SDFDoc_MemStreamWriteData, jlong filter, jbyteArray data, jint size) {
  WriteMemory(env, filter, data, size);
}
NATIVE(jlong, sdf_SDFDoc_MemStreamCreateDoc, jlong filter) {
  return OpenMemory<QOX_SDFDocCreateFromFilter>(env, filter);
}
NATIVE(jboolean, sdf_SDFDoc_CanSaveToPath, jlong, jstring path) {
  return Enter(env,
               [&] { return static_cast<jboolean>(SDF::CanSaveToPath(UString(UStringRef(ReadString(env, path))))); });
}
NATIVE(void, sdf_SDFDoc_ReadData, jbyteArray buffer, jint size, jlong address) {
  if (buffer) env->SetByteArrayRegion(buffer, 0, size, reinterpret_cast<const jbyte*>(address));
}
