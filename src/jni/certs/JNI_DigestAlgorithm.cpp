/*
 * Computes and signs digests for Java, with jbyteArray named in CallFor as the type of the result.
 */
#include "com_kavello_crypto_DigestAlgorithm.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jbyteArray, crypto_DigestAlgorithm_CalculateDigest, jint type, jbyteArray data) {
  return CallFor<jbyteArray, QOX_DigestAlgorithmCalculateDigest>(env, type, data);
}
NATIVE(jbyteArray, crypto_DigestAlgorithm_SignDigest, jbyteArray digest, jint type, jstring key_file,
       jstring password) {
  return CallFor<jbyteArray, QOX_DigestAlgorithmSignDigest>(env, digest, type, key_file, password);
}
// Differs from SignDigest in taking the key file as a byte array, where the other takes a string.
NATIVE(jbyteArray, crypto_DigestAlgorithm_SignDigestWithKeyfileBuffer, jbyteArray digest, jint type,
       jbyteArray key_file, jstring password) {
  return CallFor<jbyteArray, QOX_DigestAlgorithmSignDigestWithKeyfileBuffer>(env, digest, type, key_file, password);
}
