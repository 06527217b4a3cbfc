#include "com_kavello_fdf_FDFDoc.h"
#include "jni/frame/Call.h"
#include "jni/streams/MemoryStream.h"

using namespace qox;
using namespace qox::java;

static std::span<const uint8_t> Save(jlong doc) {
  const uint8_t* data = nullptr;
  uint64_t size = 0;
  Check([&] { return QOX_FDFDocSaveMemoryBuffer(reinterpret_cast<QOX_FDFDoc>(doc), &data, &size); });
  return {data, size};
}

NATIVE(jlong, fdf_FDFDoc_FDFDocCreate__) { return Call<QOX_FDFDocCreate>(env); }
NATIVE(jlong, fdf_FDFDoc_FDFDocCreate__Ljava_lang_String_2, jstring path) {
  return Call<QOX_FDFDocCreateFromUFilePath>(env, path);
}
NATIVE(jlong, fdf_FDFDoc_FDFDocCreate__J, jlong file) { return Call<QOX_FDFDocCreateFromStream>(env, file); }
NATIVE(jlong, fdf_FDFDoc_FDFDocCreate___3B, jbyteArray data) {
  return Call<QOX_FDFDocCreateFromMemoryBuffer>(env, data);
}
NATIVE(void, fdf_FDFDoc_Close, jlong doc) { Call<QOX_FDFDocDestroy>(env, doc); }
NATIVE(jboolean, fdf_FDFDoc_IsModified, jlong doc) { return Call<QOX_FDFDocIsModified>(env, doc); }
NATIVE(void, fdf_FDFDoc_Save__JLjava_lang_String_2, jlong doc, jstring path) { Call<QOX_FDFDocSave>(env, doc, path); }
NATIVE(jbyteArray, fdf_FDFDoc_Save__J, jlong doc) {
  return Enter(env, [&] { return NewArray(env, Save(doc)); });
}
NATIVE(jlong, fdf_FDFDoc_GetTrailer, jlong doc) { return Call<QOX_FDFDocGetTrailer>(env, doc); }
NATIVE(jlong, fdf_FDFDoc_GetRoot, jlong doc) { return Call<QOX_FDFDocGetRoot>(env, doc); }
NATIVE(jlong, fdf_FDFDoc_GetFDF, jlong doc) { return Call<QOX_FDFDocGetFDF>(env, doc); }
NATIVE(jlong, fdf_FDFDoc_GetSDFDoc, jlong doc) { return Call<QOX_FDFDocGetSDFDoc>(env, doc); }
NATIVE(jstring, fdf_FDFDoc_GetPDFFileName, jlong doc) { return Call<QOX_FDFDocGetPDFFileName>(env, doc); }
NATIVE(void, fdf_FDFDoc_SetPDFFileName, jlong doc, jstring name) { Call<QOX_FDFDocSetPDFFileName>(env, doc, name); }
NATIVE(jlong, fdf_FDFDoc_GetID, jlong doc) { return Call<QOX_FDFDocGetID>(env, doc); }
NATIVE(void, fdf_FDFDoc_SetID, jlong doc, jlong id) { Call<QOX_FDFDocSetID>(env, doc, id); }
NATIVE(jlong, fdf_FDFDoc_GetFieldIteratorBegin, jlong doc) { return Call<QOX_FDFDocGetFieldIteratorBegin>(env, doc); }
NATIVE(jlong, fdf_FDFDoc_GetFieldIterator, jlong doc, jstring name) {
  return Call<QOX_FDFDocGetFieldIterator>(env, doc, name);
}
NATIVE(jlong, fdf_FDFDoc_GetField, jlong doc, jstring name) { return Call<QOX_FDFDocGetField>(env, doc, name); }
NATIVE(jlong, fdf_FDFDoc_FieldCreate__JLjava_lang_String_2IJ, jlong doc, jstring name, jint type, jlong value) {
  return Call<QOX_FDFDocFieldCreate>(env, doc, name, type, value);
}
NATIVE(jlong, fdf_FDFDoc_FieldCreate__JLjava_lang_String_2ILjava_lang_String_2, jlong doc, jstring name, jint type,
       jstring value) {
  return Call<QOX_FDFDocFieldCreateFromString>(env, doc, name, type, value);
}
NATIVE(jlong, fdf_FDFDoc_CreateFromXFDF, jstring text_or_file) {
  return Call<QOX_FDFDocCreateFromXFDF>(env, text_or_file);
}
NATIVE(void, fdf_FDFDoc_SaveAsXFDF__JLjava_lang_String_2J, jlong doc, jstring path, jlong options) {
  Call<QOX_FDFDocSaveAsXFDFWithOptions>(env, doc, path, options);
}
NATIVE(jstring, fdf_FDFDoc_SaveAsXFDF__JJ, jlong doc, jlong options) {
  return Call<QOX_FDFDocSaveAsXFDFAsStringWithOptions>(env, doc, options);
}
NATIVE(void, fdf_FDFDoc_MergeAnnots, jlong doc, jstring text_or_file, jstring user) {
  Call<QOX_FDFDocMergeAnnots>(env, doc, text_or_file, user);
}
NATIVE(jlong, fdf_FDFDoc_MemStreamCreateMemFilt, jlong buffer_size) {
  return Call<QOX_FilterCreateMemoryFilter>(env, buffer_size, jboolean{false});
}
NATIVE(void, fdf_FDFDoc_MemStreamWriteData, jlong filter, jbyteArray data, jint size) {
  WriteMemory(env, filter, data, size);
}
NATIVE(jlong, fdf_FDFDoc_MemStreamCreateDoc, jlong filter) {
  return OpenMemory<QOX_FDFDocCreateFromStream>(env, filter);
}
NATIVE(jlongArray, fdf_FDFDoc_SaveStream, jlong doc) {
  return Enter(env, [&] { return NewRange(env, doc, Save(doc)); });
}
NATIVE(void, fdf_FDFDoc_ReadData, jbyteArray buffer, jint size, jlong address) {
  if (buffer) env->SetByteArrayRegion(buffer, 0, size, reinterpret_cast<const jbyte*>(address));
}
