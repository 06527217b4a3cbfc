/*
 * Reads one attribute of a certificate name for Java, its type as a handle to an object identifier
 * and its value as a string, from a handle that lasts until Destroy.
 */
#include "com_kavello_crypto_X501AttributeTypeAndValue.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, crypto_X501AttributeTypeAndValue_GetAttributeTypeOID, jlong attribute) {
  return Call<QOX_X501AttributeTypeAndValueGetAttributeTypeOID>(env, attribute);
}
NATIVE(jstring, crypto_X501AttributeTypeAndValue_GetStringValue, jlong attribute) {
  return Call<QOX_X501AttributeTypeAndValueGetStringValue>(env, attribute);
}
NATIVE(void, crypto_X501AttributeTypeAndValue_Destroy, jlong attribute) {
  Call<QOX_X501AttributeTypeAndValueDestroy>(env, attribute);
}
