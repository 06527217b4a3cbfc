/*
 * Looks up the attributes of a certificate name for Java, by type or all at once, through a handle
 * that lasts until Destroy.
 */
#include "com_kavello_crypto_X501DistinguishedName.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jboolean, crypto_X501DistinguishedName_HasAttribute, jlong name, jlong type) {
  return Call<QOX_X501DistinguishedNameHasAttribute>(env, name, type);
}
// A type can occur more than once in a name, as with two organizational units, so the answer is an
// array.
NATIVE(jobjectArray, crypto_X501DistinguishedName_GetStringValuesForAttribute, jlong name, jlong type) {
  return CallFor<jobjectArray, QOX_X501DistinguishedNameGetStringValuesForAttribute>(env, name, type);
}
NATIVE(jlongArray, crypto_X501DistinguishedName_GetAllAttributesAndValues, jlong name) {
  return CallFor<jlongArray, QOX_X501DistinguishedNameGetAllAttributesAndValues>(env, name);
}
NATIVE(void, crypto_X501DistinguishedName_Destroy, jlong name) { Call<QOX_X501DistinguishedNameDestroy>(env, name); }
