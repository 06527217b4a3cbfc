/*
 * Lets Java read the outcome of verifying an embedded timestamp: an overall yes or no, separate
 * statuses for the CMS digest, the message imprint digest and trust, the digest algorithms and the
 * unsupported features. Each getter passes the long handle of the result to one QOX function and
 * keeps nothing here. Destroy must come last, after Java has read what it needs.
 */
#include "com_kavello_pdf_EmbeddedTimestampVerificationResult.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jboolean, pdf_EmbeddedTimestampVerificationResult_GetVerificationStatus, jlong result) {
  return Call<QOX_EmbeddedTimestampVerificationResultGetVerificationStatus>(env, result);
}
// The three detailed statuses come as ints here and as text from the AsString methods below. Both
// forms are fetched from the native side, so this layer has no table of names to keep in step with
// the ints.
NATIVE(jint, pdf_EmbeddedTimestampVerificationResult_GetCMSDigestStatus, jlong result) {
  return Call<QOX_EmbeddedTimestampVerificationResultGetCMSDigestStatus>(env, result);
}
NATIVE(jint, pdf_EmbeddedTimestampVerificationResult_GetMessageImprintDigestStatus, jlong result) {
  return Call<QOX_EmbeddedTimestampVerificationResultGetMessageImprintDigestStatus>(env, result);
}
NATIVE(jint, pdf_EmbeddedTimestampVerificationResult_GetTrustStatus, jlong result) {
  return Call<QOX_EmbeddedTimestampVerificationResultGetTrustStatus>(env, result);
}
NATIVE(jstring, pdf_EmbeddedTimestampVerificationResult_GetCMSDigestStatusAsString, jlong result) {
  return Call<QOX_EmbeddedTimestampVerificationResultGetCMSDigestStatusAsString>(env, result);
}
NATIVE(jstring, pdf_EmbeddedTimestampVerificationResult_GetMessageImprintDigestStatusAsString, jlong result) {
  return Call<QOX_EmbeddedTimestampVerificationResultGetMessageImprintDigestStatusAsString>(env, result);
}
NATIVE(jstring, pdf_EmbeddedTimestampVerificationResult_GetTrustStatusAsString, jlong result) {
  return Call<QOX_EmbeddedTimestampVerificationResultGetTrustStatusAsString>(env, result);
}
// Lets Java find out whether there is a trust result before it asks for one with the next method.
NATIVE(jboolean, pdf_EmbeddedTimestampVerificationResult_HasTrustVerificationResult, jlong result) {
  return Call<QOX_EmbeddedTimestampVerificationResultHasTrustVerificationResult>(env, result);
}
// The long stands for an object of another type, read through the TrustVerificationResult
// bindings, which can in turn lead to a further embedded timestamp result.
NATIVE(jlong, pdf_EmbeddedTimestampVerificationResult_GetTrustVerificationResult, jlong result) {
  return Call<QOX_EmbeddedTimestampVerificationResultGetTrustVerificationResult>(env, result);
}
NATIVE(jint, pdf_EmbeddedTimestampVerificationResult_GetCMSSignatureDigestAlgorithm, jlong result) {
  return Call<QOX_EmbeddedTimestampVerificationResultGetCMSSignatureDigestAlgorithm>(env, result);
}
NATIVE(jint, pdf_EmbeddedTimestampVerificationResult_GetMessageImprintDigestAlgorithm, jlong result) {
  return Call<QOX_EmbeddedTimestampVerificationResultGetMessageImprintDigestAlgorithm>(env, result);
}
// A list needs CallFor with the Java array type spelled out, where the single values above use
// plain Call.
NATIVE(jobjectArray, pdf_EmbeddedTimestampVerificationResult_GetUnsupportedFeatures, jlong result) {
  return CallFor<jobjectArray, QOX_EmbeddedTimestampVerificationResultGetUnsupportedFeatures>(env, result);
}
NATIVE(void, pdf_EmbeddedTimestampVerificationResult_Destroy, jlong result) {
  Call<QOX_EmbeddedTimestampVerificationResultDestroy>(env, result);
}
