#include "base/text/UString.h"
#include "com_kavello_pdf_Action.h"
#include "jni/frame/Call.h"

using namespace qox;
using namespace qox::java;

NATIVE(jlong, pdf_Action_CreateGoto__J, jlong destination) { return Call<QOX_ActionCreateGoto>(env, destination); }
NATIVE(jlong, pdf_Action_CreateGoto___3BJ, jbyteArray key, jlong destination) {
  return Call<QOX_ActionCreateGotoWithKey>(env, key, destination);
}
NATIVE(jlong, pdf_Action_CreateGotoRemote__JI, jlong file, jint page_number) {
  return Call<QOX_ActionCreateGotoRemote>(env, file, page_number);
}
NATIVE(jlong, pdf_Action_CreateGotoRemote__JIZ, jlong file, jint page_number, jboolean new_window) {
  return Call<QOX_ActionCreateGotoRemoteSetNewWindow>(env, file, page_number, new_window);
}
NATIVE(jlong, pdf_Action_CreateURI, jlong doc, jstring uri) {
  return Call<QOX_ActionCreateURIWithUString>(env, doc, uri);
}
NATIVE(jlong, pdf_Action_CreateSubmitForm, jlong url) { return Call<QOX_ActionCreateSubmitForm>(env, url); }
NATIVE(jlong, pdf_Action_CreateLaunch, jlong doc, jstring path) { return Call<QOX_ActionCreateLaunch>(env, doc, path); }
NATIVE(jlong, pdf_Action_CreateHideField, jlong doc, jobjectArray field_names) {
  return Enter(env, [&] {
    std::vector<std::string> names;
    for (const std::u16string& name : ReadStrings(env, field_names))
      names.push_back(UString(UStringRef(name)).ConvertToUtf8());
    std::vector<const char*> texts;
    for (const std::string& name : names) texts.push_back(name.c_str());
    QOX_Action action = nullptr;
    Check([&] {
      return QOX_ActionCreateHideField(reinterpret_cast<QOX_SDFDoc>(doc), texts.data(),
                                       static_cast<int32_t>(texts.size()), &action);
    });
    return reinterpret_cast<jlong>(action);
  });
}
NATIVE(jlong, pdf_Action_CreateImportData, jlong doc, jstring path) {
  return Call<QOX_ActionCreateImportData>(env, doc, path);
}
NATIVE(jlong, pdf_Action_CreateResetForm, jlong doc) { return Call<QOX_ActionCreateResetForm>(env, doc); }
NATIVE(jlong, pdf_Action_CreateJavaScript, jlong doc, jstring script) {
  return Call<QOX_ActionCreateJavaScript>(env, doc, script);
}
NATIVE(jboolean, pdf_Action_IsValid, jlong action) { return Call<QOX_ActionIsValid>(env, action); }
NATIVE(jint, pdf_Action_GetType, jlong action) { return Call<QOX_ActionGetType>(env, action); }
NATIVE(jlong, pdf_Action_GetDest, jlong action) { return Call<QOX_ActionGetDest>(env, action); }
NATIVE(jlong, pdf_Action_GetNext, jlong action) { return Call<QOX_ActionGetNext>(env, action); }
NATIVE(jboolean, pdf_Action_GetFormActionFlag, jlong action, jint flag) {
  return Call<QOX_Action_GetFormActionFlag>(env, action, flag);
}
NATIVE(void, pdf_Action_SetFormActionFlag, jlong action, jint flag, jboolean value) {
  Call<QOX_Action_SetFormActionFlag>(env, action, flag, value);
}
NATIVE(jboolean, pdf_Action_NeedsWriteLock, jlong action) { return Call<QOX_ActionNeedsWriteLock>(env, action); }
NATIVE(void, pdf_Action_Execute, jlong action) { Call<QOX_Action_Execute>(env, action); }
NATIVE(jlong, pdf_Action_ExecuteKeyStrokeAction, jlong action, jlong data) {
  return Call<QOX_ActionExecuteKeyStrokeAction>(env, action, data);
}
