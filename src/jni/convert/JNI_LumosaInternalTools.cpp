/*
 * Gives Java the library's logging controls, some diagnostics and a way to hear of events. The
 * logging functions pass straight through Call and take no handle, so their settings apply to the
 * library as a whole. Events travel the other way: SetAnalyticsHandler wraps a Java object in a
 * Listener and registers Tell, which calls the object's handleReport method for each event.
 */
#include "api/frame/InternalTools.h"
#include "com_kavello_pdf_LumosaInternalTools.h"
#include "jni/frame/Call.h"
#include "sdf/doc/Document.h"
#include "sdf/save/Save.h"

using namespace qox;
using namespace qox::java;

namespace {

// Who learns of events in the library
class Listener final : public RefCountedObject {
public:
  // The signature string means one int and two Strings with no result, and must match handleReport
  // in Java. The method is looked up once and its ID kept for every event.
  Listener(JNIEnv* env, jobject handler)
      : m_handler(env, handler),
        m_handle_report(m_handler.Find(env, "handleReport", "(ILjava/lang/String;Ljava/lang/String;)V")) {}
  const char* GetTypeName() const noexcept override { return "Listener"; }

  // Static so that it can serve as a plain callback; the listener comes back as client_data, which
  // must therefore be the object registered with it.
  static int Tell(RefCountedObject* client_data, uint32_t code, const char* event, const char* detail) {
    const Listener& listener = *static_cast<Listener*>(client_data);
    // The environment is fetched for each event and not stored, because a JNIEnv is valid only on
    // its own thread.
    JNIEnv* env = EnterJava();
    const jstring texts[] = {NewString(env, UString(StringRef(event))), NewString(env, UString(StringRef(detail)))};
    env->CallVoidMethod(listener.m_handler.Get(), listener.m_handle_report, static_cast<jint>(code), texts[0],
                        texts[1]);
    env->ExceptionClear();  // what happened goes on
    // Events may arrive many times before control returns to Java, and local references would pile
    // up until then, so they are deleted at once.
    for (const jstring text : texts) env->DeleteLocalRef(text);
    return 0;
  }

private:
  // Must stay declared before the method ID, since members are initialised in this order and the
  // ID is found through the handler.
  JavaObject m_handler;
  jmethodID m_handle_report;
};

}  // namespace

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
// Works on the SDF document directly and not through a C function, so doc must be a live document
// handle.
NATIVE(jboolean, pdf_LumosaInternalTools_CheckDocIntegrity, jlong doc) {
  return Enter(env, [&] {
    return static_cast<jboolean>(SDF::CheckIntegrity(*reinterpret_cast<SDF::Document*>(doc)));
  });
}
NATIVE(void, pdf_LumosaInternalTools_SetAnalyticsHandler, jobject handler) {
  Enter(env, [&] {
    // The reference from MakeRef ends with this statement, so the listener lives on only through
    // the one that the registration holds. A null handler clears both callback and data, which
    // stops the reports.
    if (handler)
      PDF::InternalToolsImpl::SetAnalyticsHandler(&Listener::Tell, MakeRef<Listener>(env, handler).get());
    else
      PDF::InternalToolsImpl::SetAnalyticsHandler(nullptr, nullptr);
  });
}
