/*
 * Reads one extension of a certificate for Java, with its identifier as a handle and its data as
 * bytes, until Destroy ends it.
 */
#include "com_kavello_crypto_X509Extension.h"
#include "jni/frame/Call.h"

using namespace qox::java;

// Under X.509 a verifier has to reject a certificate with a critical extension that it does not
// know.
NATIVE(jboolean, crypto_X509Extension_IsCritical, jlong extension) {
  return Call<QOX_X509ExtensionIsCritical>(env, extension);
}
NATIVE(jlong, crypto_X509Extension_GetObjectIdentifier, jlong extension) {
  return Call<QOX_X509ExtensionGetObjectIdentifier>(env, extension);
}
NATIVE(jbyteArray, crypto_X509Extension_GetData, jlong extension) {
  return CallFor<jbyteArray, QOX_X509ExtensionGetData>(env, extension);
}
NATIVE(jstring, crypto_X509Extension_ToString, jlong extension) {
  return Call<QOX_X509ExtensionToString>(env, extension);
}
NATIVE(void, crypto_X509Extension_Destroy, jlong extension) { Call<QOX_X509ExtensionDestroy>(env, extension); }
