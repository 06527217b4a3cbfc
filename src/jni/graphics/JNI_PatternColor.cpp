/*
 * Lets Java read a PDF pattern colour through a jlong handle: each function passes that handle to
 * one library function by way of Call and returns the outcome. PatternColorCreate gives the handle
 * that the getters below take.
 */
#include "com_kavello_pdf_PatternColor.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_PatternColor_PatternColorCreate, jlong pattern) { return Call<QOX_PatternColorCreate>(env, pattern); }
// Asks about the pattern object itself, so it goes to another library function than GetType, which
// asks a pattern colour.
NATIVE(jint, pdf_PatternColor_GetTypeObj, jlong pattern) { return Call<QOX_PatternColorGetTypeFromObj>(env, pattern); }
NATIVE(jint, pdf_PatternColor_GetType, jlong pattern) { return Call<QOX_PatternColorGetType>(env, pattern); }
NATIVE(jlong, pdf_PatternColor_GetMatrix, jlong pattern) { return Call<QOX_PatternColorGetMatrix>(env, pattern); }
NATIVE(jlong, pdf_PatternColor_GetShading, jlong pattern) { return Call<QOX_PatternColorGetShading>(env, pattern); }
NATIVE(jlong, pdf_PatternColor_GetBBox, jlong pattern) { return Call<QOX_PatternColorGetBBox>(env, pattern); }
NATIVE(jdouble, pdf_PatternColor_GetXStep, jlong pattern) { return Call<QOX_PatternColorGetXStep>(env, pattern); }
NATIVE(jdouble, pdf_PatternColor_GetYStep, jlong pattern) { return Call<QOX_PatternColorGetYStep>(env, pattern); }
NATIVE(jint, pdf_PatternColor_GetTilingType, jlong pattern) {
  return Call<QOX_PatternColorGetTilingType>(env, pattern);
}
