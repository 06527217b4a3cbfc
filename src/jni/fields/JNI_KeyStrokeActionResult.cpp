#include "com_kavello_pdf_KeyStrokeActionResult.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jboolean, pdf_KeyStrokeActionResult_IsValid, jlong data) {
  return Call<QOX_KeyStrokeActionResultIsValid>(env, data);
}
NATIVE(jstring, pdf_KeyStrokeActionResult_GetText, jlong data) {
  return Call<QOX_KeyStrokeActionResultGetText>(env, data);
}
NATIVE(void, pdf_KeyStrokeActionResult_Destroy, jlong data) { Call<QOX_KeyStrokeActionResultDestroy>(env, data); }
