#include "com_kavello_pdf_ocg_OCMD.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_ocg_OCMD_Create, jlong doc, jlong groups, jint policy) {
  return Call<QOX_OCMDCreate>(env, doc, groups, policy);
}
NATIVE(jboolean, pdf_ocg_OCMD_IsValid, jlong membership) { return Call<QOX_OCMDIsValid>(env, membership); }
NATIVE(jlong, pdf_ocg_OCMD_GetOCGs, jlong membership) { return Call<QOX_OCMDGetOCGs>(env, membership); }
NATIVE(jlong, pdf_ocg_OCMD_GetVisibilityExpression, jlong membership) {
  return Call<QOX_OCMDGetVisibilityExpression>(env, membership);
}
NATIVE(jint, pdf_ocg_OCMD_GetVisibilityPolicy, jlong membership) {
  return Call<QOX_OCMDGetVisibilityPolicy>(env, membership);
}
NATIVE(void, pdf_ocg_OCMD_SetVisibilityPolicy, jlong membership, jint policy) {
  Call<QOX_OCMDSetVisibilityPolicy>(env, membership, policy);
}
NATIVE(jboolean, pdf_ocg_OCMD_IsCurrentlyVisible, jlong membership, jlong context) {
  return Call<QOX_OCMDIsCurrentlyVisible>(env, membership, context);
}
