/*
 * Opens X.509 certificates for Java from bytes or from a file and reads their fields. Both ways of
 * opening return the same kind of handle, which the getters take and Destroy ends. Issuer and
 * subject come back as further handles, the dates as numbers, and the serial number, extensions
 * and data as Java arrays.
 */
#include "com_kavello_crypto_X509Certificate.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, crypto_X509Certificate_CreateFromBuffer, jbyteArray data) {
  return Call<QOX_X509CertificateCreateFromBuffer>(env, data);
}
NATIVE(jlong, crypto_X509Certificate_CreateFromFile, jstring path) {
  return Call<QOX_X509CertificateCreateFromFile>(env, path);
}
NATIVE(void, crypto_X509Certificate_Destroy, jlong certificate) { Call<QOX_X509CertificateDestroy>(env, certificate); }
NATIVE(jlong, crypto_X509Certificate_GetIssuerField, jlong certificate) {
  return Call<QOX_X509CertificateGetIssuerField>(env, certificate);
}
NATIVE(jlong, crypto_X509Certificate_GetSubjectField, jlong certificate) {
  return Call<QOX_X509CertificateGetSubjectField>(env, certificate);
}
// A plain number, though it has the same jlong type as the handles from GetIssuerField and
// GetSubjectField, so Java must not use it as one.
NATIVE(jlong, crypto_X509Certificate_GetNotBeforeEpochTime, jlong certificate) {
  return Call<QOX_X509CertificateGetNotBeforeEpochTime>(env, certificate);
}
NATIVE(jlong, crypto_X509Certificate_GetNotAfterEpochTime, jlong certificate) {
  return Call<QOX_X509CertificateGetNotAfterEpochTime>(env, certificate);
}
// X.509 encodes its versions from zero, so a v3 certificate carries the number 2.
NATIVE(jint, crypto_X509Certificate_GetRawX509VersionNumber, jlong certificate) {
  return Call<QOX_X509CertificateGetRawX509VersionNumber>(env, certificate);
}
// Bytes and not a number, since a serial number can take up to 20 octets and a jlong holds 8.
NATIVE(jbyteArray, crypto_X509Certificate_GetSerialNumber, jlong certificate) {
  return CallFor<jbyteArray, QOX_X509CertificateGetSerialNumber>(env, certificate);
}
NATIVE(jlongArray, crypto_X509Certificate_GetExtensions, jlong certificate) {
  return CallFor<jlongArray, QOX_X509CertificateGetExtensions>(env, certificate);
}
NATIVE(jbyteArray, crypto_X509Certificate_GetData, jlong certificate) {
  return CallFor<jbyteArray, QOX_X509CertificateGetData>(env, certificate);
}
NATIVE(jstring, crypto_X509Certificate_ToString, jlong certificate) {
  return Call<QOX_X509CertificateToString>(env, certificate);
}
NATIVE(jstring, crypto_X509Certificate_GetFingerprint, jlong certificate, jint type) {
  return Call<QOX_X509CertificateGetFingerprint>(env, certificate, type);
}
