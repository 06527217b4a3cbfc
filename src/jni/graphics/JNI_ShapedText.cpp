/*
 * Hands the result of text shaping to Java: the status, the text, the scale, and the glyphs with
 * their positions. A glyph's number, x and y come from three separate calls that share the same
 * index.
 */
#include "com_kavello_pdf_ShapedText.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jint, pdf_ShapedText_GetShapingStatus, jlong text) { return Call<QOX_ShapedTextGetShapingStatus>(env, text); }
NATIVE(jint, pdf_ShapedText_GetFailureReason, jlong text) { return Call<QOX_ShapedTextGetFailureReason>(env, text); }
NATIVE(jstring, pdf_ShapedText_GetText, jlong text) { return Call<QOX_ShapedTextGetText>(env, text); }
NATIVE(jdouble, pdf_ShapedText_GetScale, jlong text) { return Call<QOX_ShapedTextGetScale>(env, text); }
NATIVE(jint, pdf_ShapedText_GetNumGlyphs, jlong text) { return Call<QOX_ShapedTextGetNumGlyphs>(env, text); }
NATIVE(jint, pdf_ShapedText_GetGlyph, jlong text, jint index) { return Call<QOX_ShapedTextGetGlyph>(env, text, index); }
NATIVE(jdouble, pdf_ShapedText_GetGlyphXPos, jlong text, jint index) {
  return Call<QOX_ShapedTextGetGlyphXPos>(env, text, index);
}
NATIVE(jdouble, pdf_ShapedText_GetGlyphYPos, jlong text, jint index) {
  return Call<QOX_ShapedTextGetGlyphYPos>(env, text, index);
}
// Java keeps the handle as a plain number, so nothing here stops it from being used again. No
// other call may follow with the same handle.
NATIVE(void, pdf_ShapedText_Destroy, jlong text) { Call<QOX_ShapedTextDestroy>(env, text); }
