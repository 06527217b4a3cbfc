/*
 * Lets Java set up how the library reaches a timestamp server, and try it out. Create makes a
 * configuration from a URL, the setters change it in place, and TestConfiguration runs it together
 * with verification options. The handle stays valid until Destroy.
 */
#include "com_kavello_pdf_TimestampingConfiguration.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_TimestampingConfiguration_Create, jstring url) {
  return Call<QOX_TimestampingConfigurationCreateFromURL>(env, url);
}
NATIVE(void, pdf_TimestampingConfiguration_SetTimestampAuthorityServerURL, jlong configuration, jstring url) {
  Call<QOX_TimestampingConfigurationSetTimestampAuthorityServerURL>(env, configuration, url);
}
NATIVE(void, pdf_TimestampingConfiguration_SetTimestampAuthorityServerUsername, jlong configuration, jstring name) {
  Call<QOX_TimestampingConfigurationSetTimestampAuthorityServerUsername>(env, configuration, name);
}
// The server's name and password are set by separate calls, so a change of login takes both.
NATIVE(void, pdf_TimestampingConfiguration_SetTimestampAuthorityServerPassword, jlong configuration, jstring password) {
  Call<QOX_TimestampingConfigurationSetTimestampAuthorityServerPassword>(env, configuration, password);
}
NATIVE(void, pdf_TimestampingConfiguration_SetUseNonce, jlong configuration, jboolean use_nonce) {
  Call<QOX_TimestampingConfigurationSetUseNonce>(env, configuration, use_nonce);
}
// The jlong returned is a new handle, not a yes or no; the configuration itself stays with Java.
NATIVE(jlong, pdf_TimestampingConfiguration_TestConfiguration, jlong configuration, jlong options) {
  return Call<QOX_TimestampingConfigurationTestConfiguration>(env, configuration, options);
}
NATIVE(void, pdf_TimestampingConfiguration_Destroy, jlong configuration) {
  Call<QOX_TimestampingConfigurationDestroy>(env, configuration);
}
