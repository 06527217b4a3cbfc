/*
 * Lets Java read a disallowed change: its object number, and its type as an int or as text.
 * Destroy must come after the last getter on the same handle.
 */
#include "com_kavello_pdf_DisallowedChange.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jint, pdf_DisallowedChange_GetObjNum, jlong change) { return Call<QOX_DisallowedChangeGetObjNum>(env, change); }
NATIVE(jint, pdf_DisallowedChange_GetType, jlong change) { return Call<QOX_DisallowedChangeGetType>(env, change); }
NATIVE(jstring, pdf_DisallowedChange_GetTypeAsString, jlong change) {
  return Call<QOX_DisallowedChangeGetTypeAsString>(env, change);
}
NATIVE(void, pdf_DisallowedChange_Destroy, jlong change) { Call<QOX_DisallowedChangeDestroy>(env, change); }
