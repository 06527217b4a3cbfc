/*
 * Lets Java build and edit the parameters of RSASSA-PSS signatures: digest algorithm, mask
 * generation algorithm, salt length and trailer field. An object starts from Create or from a
 * digest algorithm and a salt length, and the setters then change single values. The algorithms
 * cross as longs, the salt length and trailer field as ints.
 */
#include "com_kavello_crypto_RSASSAPSSParams.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, crypto_RSASSAPSSParams_Create) { return Call<QOX_RSASSAPSSParamsCreate>(env); }
// Takes only the digest algorithm and the salt length, so a caller who wants a particular mask
// generation algorithm or trailer field must use the setters afterwards.
NATIVE(jlong, crypto_RSASSAPSSParams_CreateFromAlgoIdAndSaltLen, jlong digest_algorithm, jint salt_length) {
  return Call<QOX_RSASSAPSSParamsCreateFromAlgoIdAndSaltLen>(env, digest_algorithm, salt_length);
}
NATIVE(jlong, crypto_RSASSAPSSParams_GetDigestAlgorithm, jlong parameters) {
  return Call<QOX_RSASSAPSSParamsGetDigestAlgorithm>(env, parameters);
}
NATIVE(void, crypto_RSASSAPSSParams_SetDigestAlgorithm, jlong parameters, jlong algorithm) {
  Call<QOX_RSASSAPSSParamsSetDigestAlgorithm>(env, parameters, algorithm);
}
NATIVE(jlong, crypto_RSASSAPSSParams_GetMaskGenAlgorithm, jlong parameters) {
  return Call<QOX_RSASSAPSSParamsGetMaskGenAlgorithm>(env, parameters);
}
NATIVE(void, crypto_RSASSAPSSParams_SetMaskGenAlgorithm, jlong parameters, jlong algorithm) {
  Call<QOX_RSASSAPSSParamsSetMaskGenAlgorithm>(env, parameters, algorithm);
}
NATIVE(jint, crypto_RSASSAPSSParams_GetSaltLength, jlong parameters) {
  return Call<QOX_RSASSAPSSParamsGetSaltLength>(env, parameters);
}
NATIVE(void, crypto_RSASSAPSSParams_SetSaltLength, jlong parameters, jint length) {
  Call<QOX_RSASSAPSSParamsSetSaltLength>(env, parameters, length);
}
NATIVE(jint, crypto_RSASSAPSSParams_GetTrailerField, jlong parameters) {
  return Call<QOX_RSASSAPSSParamsGetTrailerField>(env, parameters);
}
NATIVE(void, crypto_RSASSAPSSParams_SetTrailerField, jlong parameters, jint value) {
  Call<QOX_RSASSAPSSParamsSetTrailerField>(env, parameters, value);
}
