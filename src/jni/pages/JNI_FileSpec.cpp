#include "com_kavello_pdf_FileSpec.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_FileSpec_Create, jlong doc, jstring path, jboolean embed) {
  return Call<QOX_FileSpecCreate>(env, doc, path, embed);
}
NATIVE(jlong, pdf_FileSpec_CreateURL, jlong doc, jstring url) { return Call<QOX_FileSpecCreateURL>(env, doc, url); }
NATIVE(jboolean, pdf_FileSpec_IsValid, jlong file_spec) { return Call<QOX_FileSpecIsValid>(env, file_spec); }
NATIVE(jboolean, pdf_FileSpec_Export, jlong file_spec, jstring path) {
  return Call<QOX_FileSpecExport>(env, file_spec, path);
}
NATIVE(jlong, pdf_FileSpec_GetFileData, jlong file_spec) { return Call<QOX_FileSpecGetFileData>(env, file_spec); }
NATIVE(jstring, pdf_FileSpec_GetFilePath, jlong file_spec) { return Call<QOX_FileSpecGetFilePath>(env, file_spec); }
NATIVE(void, pdf_FileSpec_SetDesc, jlong file_spec, jstring description) {
  Call<QOX_FileSpecSetDesc>(env, file_spec, description);
}
