/*
 * Lets Java create and destroy algorithm identifiers. An identifier can start from a predefined
 * value, an object identifier or a digest algorithm, and each source has a second form that also
 * takes parameters. The creators return the new object as a long, which Java hands to Destroy when
 * it is done with it.
 */
#include "com_kavello_crypto_AlgorithmIdentifier.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, crypto_AlgorithmIdentifier_CreateFromPredefined, jint value) {
  return Call<QOX_AlgorithmIdentifierCreateFromPredefined>(env, value);
}
NATIVE(jlong, crypto_AlgorithmIdentifier_CreateFromObjectIdentifier, jlong identifier) {
  return Call<QOX_AlgorithmIdentifierCreateFromObjectIdentifier>(env, identifier);
}
NATIVE(jlong, crypto_AlgorithmIdentifier_CreateFromDigestAlgorithm, jint type) {
  return Call<QOX_AlgorithmIdentifierCreateFromDigestAlgorithm>(env, type);
}
// The parameters are the long of an existing object, so Java has to create that object first.
NATIVE(jlong, crypto_AlgorithmIdentifier_CreateFromPredefinedAndParams, jint value, jlong parameters) {
  return Call<QOX_AlgorithmIdentifierCreateFromPredefinedAndParams>(env, value, parameters);
}
NATIVE(jlong, crypto_AlgorithmIdentifier_CreateFromObjectIdentifierAndParams, jlong identifier, jlong parameters) {
  return Call<QOX_AlgorithmIdentifierCreateFromObjectIdentifierAndParams>(env, identifier, parameters);
}
NATIVE(jlong, crypto_AlgorithmIdentifier_CreateFromDigestAlgorithmAndParams, jint type, jlong parameters) {
  return Call<QOX_AlgorithmIdentifierCreateFromDigestAlgorithmAndParams>(env, type, parameters);
}
NATIVE(void, crypto_AlgorithmIdentifier_Destroy, jlong identifier) {
  Call<QOX_AlgorithmIdentifierDestroy>(env, identifier);
}
