/*
 * Lets Java make object identifiers from a predefined value, an int array or a digest algorithm,
 * read one back as an int array and destroy it.
 */
#include "com_kavello_crypto_ObjectIdentifier.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, crypto_ObjectIdentifier_CreateFromPredefined, jint value) {
  return Call<QOX_ObjectIdentifierCreateFromPredefined>(env, value);
}
// The numbers are the parts of the identifier in order, so 1.2.840 is passed as 1, 2, 840.
NATIVE(jlong, crypto_ObjectIdentifier_CreateFromIntArr, jintArray numbers) {
  return Call<QOX_ObjectIdentifierCreateFromIntArray>(env, numbers);
}
NATIVE(jlong, crypto_ObjectIdentifier_CreateFromDigestAlgorithm, jint type) {
  return Call<QOX_ObjectIdentifierCreateFromDigestAlgorithm>(env, type);
}
NATIVE(void, crypto_ObjectIdentifier_Destroy, jlong identifier) { Call<QOX_ObjectIdentifierDestroy>(env, identifier); }
NATIVE(jintArray, crypto_ObjectIdentifier_GetRawValue, jlong identifier) {
  return CallFor<jintArray, QOX_ObjectIdentifierGetRawValue>(env, identifier);
}
