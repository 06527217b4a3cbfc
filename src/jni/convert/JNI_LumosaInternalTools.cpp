#include "com_kavello_pdf_LumosaInternalTools.h"
#include "jni/frame/Call.h"
#include "sdf/doc/SDFDoc.h"
#include "sdf/save/Save.h"

using namespace qox;
using namespace qox::java;

NATIVE(jboolean, pdf_LumosaInternalTools_IsLogSystemAvailable) {
  return Call<QOX_LumosaInternalToolsIsLogSystemAvailable>(env);
}
NATIVE(jboolean, pdf_LumosaInternalTools_ConfigureLogFromJsonString, jstring json) {
  return Call<QOX_LumosaInternalToolsConfigureLogFromJsonString>(env, json);
}
NATIVE(jstring, pdf_LumosaInternalTools_GetDefaultConfigFile) {
  return Call<QOX_LumosaInternalToolsGetDefaultConfigFile>(env);
}
NATIVE(void, pdf_LumosaInternalTools_LogMessage, jint level, jstring message, jstring file) {
  Call<QOX_LumosaInternalToolsLogMessage>(env, level, message, file);
}
NATIVE(void, pdf_LumosaInternalTools_LogStreamMessage, jint level, jstring stream, jstring message, jstring file) {
  Call<QOX_LumosaInternalToolsLogStreamMessage>(env, level, stream, message, file);
}
NATIVE(jboolean, pdf_LumosaInternalTools_SetLogLocation, jstring folder, jstring file) {
  return Call<QOX_LumosaInternalToolsSetLogLocation>(env, folder, file);
}
NATIVE(jboolean, pdf_LumosaInternalTools_SetLogFileName, jstring file) {
  return Call<QOX_LumosaInternalToolsSetLogFileName>(env, file);
}
NATIVE(void, pdf_LumosaInternalTools_SetThresholdForLogStream, jstring stream, jint level) {
  Call<QOX_LumosaInternalToolsSetThresholdForLogStream>(env, stream, level);
}
NATIVE(void, pdf_LumosaInternalTools_SetDefaultLogThreshold, jint level) {
  Call<QOX_LumosaInternalToolsSetDefaultLogThreshold>(env, level);
}
NATIVE(void, pdf_LumosaInternalTools_SetCutoffLogThreshold, jint level) {
  Call<QOX_LumosaInternalToolsSetCutoffLogThreshold>(env, level);
}
NATIVE(jboolean, pdf_LumosaInternalTools_EnableLogBackend, jint backend) {
  return Call<QOX_LumosaInternalToolsEnableLogBackend>(env, backend);
}
NATIVE(void, pdf_LumosaInternalTools_DisableLogBackend, jint backend) {
  Call<QOX_LumosaInternalToolsDisableLogBackend>(env, backend);
}
NATIVE(jstring, pdf_LumosaInternalTools_RunUniversalConversionTests, jstring options) {
  return Call<QOX_LumosaInternalToolsRunUniversalConversionTests>(env, options);
}
NATIVE(jstring, pdf_LumosaInternalTools_GetPDFViewTileSummary) {
  return Call<QOX_LumosaInternalToolsGetPDFViewTileSummary>(env);
}
NATIVE(jboolean, pdf_LumosaInternalTools_CheckDocIntegrity, jlong doc) {
  return Enter(
      env, [&] { return static_cast<jboolean>(SDF::CheckIntegrity(reinterpret_cast<SDF::SDFDoc*>(doc)->GetImpl())); });
}
