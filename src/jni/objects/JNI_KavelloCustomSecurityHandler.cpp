#include "com_kavello_sdf_KavelloCustomSecurityHandler.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, sdf_KavelloCustomSecurityHandler_Create, jint custom_id) {
  return Call<QOX_KavelloCustomSecurityHandlerCreate>(env, custom_id);
}
