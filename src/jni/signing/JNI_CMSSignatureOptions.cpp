/*
 * Passes Java's signature options on to the library: Create gives the handle that
 * AddTimestampToken fills and that Destroy takes back at the end.
 */
#include "com_kavello_pdf_CMSSignatureOptions.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_CMSSignatureOptions_Create) { return Call<QOX_CMSSignatureOptionsCreate>(env); }
NATIVE(void, pdf_CMSSignatureOptions_AddTimestampToken, jlong options, jbyteArray token) {
  Call<QOX_CMSSignatureOptionsAddTimestampToken>(env, options, token);
}
NATIVE(void, pdf_CMSSignatureOptions_Destroy, jlong options) { Call<QOX_CMSSignatureOptionsDestroy>(env, options); }
