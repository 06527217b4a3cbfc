/*
 * Reads the outcome of a signature check for Java. The result is a native object held as a jlong,
 * which the getters take until Destroy ends it. Document, digest, trust and permissions each have
 * a status as a jint and again as text, from separate C functions, while GetVerificationStatus
 * gives a single yes or no. Lists come back as Java arrays through CallFor.
 */
#include "com_kavello_pdf_VerificationResult.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jboolean, pdf_VerificationResult_GetVerificationStatus, jlong result) {
  return Call<QOX_VerificationResultGetVerificationStatus>(env, result);
}
NATIVE(jint, pdf_VerificationResult_GetDocumentStatus, jlong result) {
  return Call<QOX_VerificationResultGetDocumentStatus>(env, result);
}
NATIVE(jint, pdf_VerificationResult_GetDigestStatus, jlong result) {
  return Call<QOX_VerificationResultGetDigestStatus>(env, result);
}
NATIVE(jint, pdf_VerificationResult_GetTrustStatus, jlong result) {
  return Call<QOX_VerificationResultGetTrustStatus>(env, result);
}
NATIVE(jint, pdf_VerificationResult_GetPermissionsStatus, jlong result) {
  return Call<QOX_VerificationResultGetPermissionsStatus>(env, result);
}
NATIVE(jstring, pdf_VerificationResult_GetDocumentStatusAsString, jlong result) {
  return Call<QOX_VerificationResultGetDocumentStatusAsString>(env, result);
}
NATIVE(jstring, pdf_VerificationResult_GetDigestStatusAsString, jlong result) {
  return Call<QOX_VerificationResultGetDigestStatusAsString>(env, result);
}
NATIVE(jstring, pdf_VerificationResult_GetTrustStatusAsString, jlong result) {
  return Call<QOX_VerificationResultGetTrustStatusAsString>(env, result);
}
NATIVE(jstring, pdf_VerificationResult_GetPermissionsStatusAsString, jlong result) {
  return Call<QOX_VerificationResultGetPermissionsStatusAsString>(env, result);
}
// Written out by hand because the C function fills a whole QOX_DigitalSignatureField, and Java
// gets only the mp_field_dict pointer out of it.
NATIVE(jlong, pdf_VerificationResult_GetDigitalSignatureField, jlong result) {
  return Enter(env, [&] {
    // Zeroed first, so that a call which leaves the struct alone gives Java 0 and not a stray
    // address.
    QOX_DigitalSignatureField field = {};
    Check([&] {
      return QOX_VerificationResultGetDigitalSignatureField(reinterpret_cast<QOX_VerificationResult>(result), &field);
    });
    return reinterpret_cast<jlong>(field.mp_field_dict);
  });
}
NATIVE(jint, pdf_VerificationResult_GetDigestAlgorithm, jlong result) {
  return Call<QOX_VerificationResultGetDigestAlgorithm>(env, result);
}
// CallFor is told the Java array type as well as the C function; the scalar and string getters
// give Call the function alone.
NATIVE(jlongArray, pdf_VerificationResult_GetDisallowedChanges, jlong result) {
  return CallFor<jlongArray, QOX_VerificationResultGetDisallowedChanges>(env, result);
}
NATIVE(jobjectArray, pdf_VerificationResult_GetUnsupportedFeatures, jlong result) {
  return CallFor<jobjectArray, QOX_VerificationResultGetUnsupportedFeatures>(env, result);
}
NATIVE(jboolean, pdf_VerificationResult_HasTrustVerificationResult, jlong result) {
  return Call<QOX_VerificationResultHasTrustVerificationResult>(env, result);
}
// Fetches the object that HasTrustVerificationResult asks about, as a handle apart from that of
// the result.
NATIVE(jlong, pdf_VerificationResult_GetTrustVerificationResult, jlong result) {
  return Call<QOX_VerificationResultGetTrustVerificationResult>(env, result);
}
NATIVE(void, pdf_VerificationResult_Destroy, jlong result) { Call<QOX_VerificationResultDestroy>(env, result); }
