/*
 * Lets Java read the outcome of a trust check: success, a result text, the time of the check, the
 * certificate path and a linked timestamp result. The getters work on the long handle until
 * Destroy is called.
 */
#include "com_kavello_pdf_TrustVerificationResult.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jboolean, pdf_TrustVerificationResult_WasSuccessful, jlong result) {
  return Call<QOX_TrustVerificationResultWasSuccessful>(env, result);
}
NATIVE(jstring, pdf_TrustVerificationResult_GetResultString, jlong result) {
  return Call<QOX_TrustVerificationResultGetResultString>(env, result);
}
NATIVE(jlong, pdf_TrustVerificationResult_GetTimeOfTrustVerification, jlong result) {
  return Call<QOX_TrustVerificationResultGetTimeOfTrustVerification>(env, result);
}
NATIVE(jint, pdf_TrustVerificationResult_GetTimeOfTrustVerificationEnum, jlong result) {
  return Call<QOX_TrustVerificationResultGetTimeOfTrustVerificationEnum>(env, result);
}
// The path comes back as one Java array of longs, hence CallFor with jlongArray.
NATIVE(jlongArray, pdf_TrustVerificationResult_GetCertPath, jlong result) {
  return CallFor<jlongArray, QOX_TrustVerificationResultGetCertPath>(env, result);
}
NATIVE(jboolean, pdf_TrustVerificationResult_HasEmbeddedTimestampVerificationResult, jlong result) {
  return Call<QOX_TrustVerificationResultHasEmbeddedTimestampVerificationResult>(env, result);
}
// Ask the Has method above first, as there may be no such result. The long is read through the
// EmbeddedTimestampVerificationResult bindings.
NATIVE(jlong, pdf_TrustVerificationResult_GetEmbeddedTimestampVerificationResult, jlong result) {
  return Call<QOX_TrustVerificationResultGetEmbeddedTimestampVerificationResult>(env, result);
}
NATIVE(void, pdf_TrustVerificationResult_Destroy, jlong result) {
  Call<QOX_TrustVerificationResultDestroy>(env, result);
}
