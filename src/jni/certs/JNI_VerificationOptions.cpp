/*
 * Lets Java gather the settings for checking the signatures of a PDF. Create returns a native
 * options object as a jlong, and the other methods take that handle first, so it has to stay alive
 * until Destroy. Each method passes its arguments through Call to one C function. Nothing is kept
 * on this side between calls: certificates, switches and the timeout all gather in the native
 * object.
 */
#include "com_kavello_pdf_VerificationOptions.h"
#include "jni/frame/Call.h"

using namespace qox;
using namespace qox::java;

// Flags for the two methods that take a certificate without any, one as bytes and one as a path,
// so that both add it on the same terms.
static constexpr jint kForSignatures = 0x61;

NATIVE(jlong, pdf_VerificationOptions_Create, jint security_level) {
  return Call<QOX_VerificationOptionsCreate>(env, security_level);
}
// The handle comes by value, so Java still holds the old number afterwards and must not pass it on
// again.
NATIVE(void, pdf_VerificationOptions_Destroy, jlong options) { Call<QOX_VerificationOptionsDestroy>(env, options); }
NATIVE(void, pdf_VerificationOptions_AddTrustedCertificate, jlong options, jbyteArray certificate) {
  Call<QOX_VerificationOptionsAddTrustedCertificate>(env, options, certificate, kForSignatures);
}
NATIVE(void, pdf_VerificationOptions_AddTrustedCertificateFlags, jlong options, jbyteArray data, jint flags) {
  Call<QOX_VerificationOptionsAddTrustedCertificate>(env, options, data, flags);
}
// A path goes to the UString function and bytes to the one without that ending, so the two forms
// cannot share a body.
NATIVE(void, pdf_VerificationOptions_AddTrustedCertificateStringFlags, jlong options, jstring path, jint flags) {
  Call<QOX_VerificationOptionsAddTrustedCertificateUString>(env, options, path, flags);
}
NATIVE(void, pdf_VerificationOptions_AddTrustedCertificates, jlong options, jbyteArray data) {
  Call<QOX_VerificationOptionsAddTrustedCertificates>(env, options, data);
}
// fdf is a second native handle, not a path or bytes, so both objects have to be live during the
// call.
NATIVE(void, pdf_VerificationOptions_LoadTrustList, jlong options, jlong fdf) {
  Call<QOX_VerificationOptionsLoadTrustList>(env, options, fdf);
}
NATIVE(jint, pdf_VerificationOptions_GetTrustedCertificateCount, jlong options) {
  return Call<QOX_VerificationOptionsGetTrustedCertificateCount>(env, options);
}
NATIVE(jlong, pdf_VerificationOptions_GetTrustedCertificate, jlong options, jint index) {
  return Call<QOX_VerificationOptionsGetTrustedCertificate>(env, options, index);
}
NATIVE(void, pdf_VerificationOptions_EnableModificationVerification, jlong options, jboolean on) {
  Call<QOX_VerificationOptionsEnableModificationVerification>(env, options, on);
}
NATIVE(void, pdf_VerificationOptions_EnableDigestVerification, jlong options, jboolean on) {
  Call<QOX_VerificationOptionsEnableDigestVerification>(env, options, on);
}
NATIVE(void, pdf_VerificationOptions_EnableTrustVerification, jlong options, jboolean on) {
  Call<QOX_VerificationOptionsEnableTrustVerification>(env, options, on);
}
NATIVE(void, pdf_VerificationOptions_EnableOnlineCRLRevocationChecking, jlong options, jboolean on) {
  Call<QOX_VerificationOptionsEnableOnlineCRLRevocationChecking>(env, options, on);
}
NATIVE(void, pdf_VerificationOptions_EnableOnlineOCSPRevocationChecking, jlong options, jboolean on) {
  Call<QOX_VerificationOptionsEnableOnlineOCSPRevocationChecking>(env, options, on);
}
// Has a C function of its own; it is not made up of the CRL and OCSP switches above.
NATIVE(void, pdf_VerificationOptions_EnableOnlineRevocationChecking, jlong options, jboolean on) {
  Call<QOX_VerificationOptionsEnableOnlineRevocationChecking>(env, options, on);
}
NATIVE(void, pdf_VerificationOptions_SetRevocationTimeout, jlong options, jint milliseconds) {
  Call<QOX_VerificationOptionsSetRevocationTimeout>(env, options, milliseconds);
}
NATIVE(void, pdf_VerificationOptions_AddTrustedCertificateString, jlong options, jstring path) {
  Call<QOX_VerificationOptionsAddTrustedCertificateUString>(env, options, path, kForSignatures);
}
