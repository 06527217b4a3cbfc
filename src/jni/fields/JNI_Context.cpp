#include "com_kavello_pdf_ocg_Context.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_ocg_Context_ContextCreateCfg, jlong config) {
  return Call<QOX_OCGContextCreateFromConfig>(env, config);
}
NATIVE(jlong, pdf_ocg_Context_ContextCreateCtx, jlong context) { return Call<QOX_OCGContextCopy>(env, context); }
NATIVE(void, pdf_ocg_Context_Destroy, jlong context) { Call<QOX_OCGContextDestroy>(env, context); }
NATIVE(jboolean, pdf_ocg_Context_GetState, jlong context, jlong group) {
  return Call<QOX_OCGContextGetState>(env, context, group);
}
NATIVE(void, pdf_ocg_Context_SetState, jlong context, jlong group, jboolean on) {
  Call<QOX_OCGContextSetState>(env, context, group, on);
}
NATIVE(void, pdf_ocg_Context_ResetStates, jlong context, jboolean all_on) {
  Call<QOX_OCGContextResetStates>(env, context, all_on);
}
NATIVE(void, pdf_ocg_Context_SetNonOCDrawing, jlong context, jboolean draw) {
  Call<QOX_OCGContextSetNonOCDrawing>(env, context, draw);
}
NATIVE(jboolean, pdf_ocg_Context_GetNonOCDrawing, jlong context) {
  return Call<QOX_OCGContextGetNonOCDrawing>(env, context);
}
NATIVE(void, pdf_ocg_Context_SetOCDrawMode, jlong context, jint mode) {
  Call<QOX_OCGContextSetOCDrawMode>(env, context, mode);
}
NATIVE(jint, pdf_ocg_Context_GetOCMode, jlong context) { return Call<QOX_OCGContextGetOCMode>(env, context); }
