/*
 * Lets Java read the outcome of a timestamp request through a handle, which Destroy gives back to
 * the library.
 */
#include "com_kavello_pdf_TimestampingResult.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jboolean, pdf_TimestampingResult_GetStatus, jlong result) {
  return Call<QOX_TimestampingResultGetStatus>(env, result);
}
NATIVE(jstring, pdf_TimestampingResult_GetString, jlong result) {
  return Call<QOX_TimestampingResultGetString>(env, result);
}
// Java can ask this before it fetches the verification result, which is a handle of its own.
NATIVE(jboolean, pdf_TimestampingResult_HasResponseVerificationResult, jlong result) {
  return Call<QOX_TimestampingResultHasResponseVerificationResult>(env, result);
}
NATIVE(jlong, pdf_TimestampingResult_GetResponseVerificationResult, jlong result) {
  return Call<QOX_TimestampingResultGetResponseVerificationResult>(env, result);
}
// The data come back as a Java array, so they outlive the result's Destroy.
NATIVE(jbyteArray, pdf_TimestampingResult_GetData, jlong result) {
  return CallFor<jbyteArray, QOX_TimestampingResultGetData>(env, result);
}
NATIVE(void, pdf_TimestampingResult_Destroy, jlong result) { Call<QOX_TimestampingResultDestroy>(env, result); }
