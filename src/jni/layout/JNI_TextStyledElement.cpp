/*
 * Lets Java set and read the text style of an element: font face, size, italic, bold and colours.
 * Each function works on the element's handle and one part of the style, so a full style takes
 * several calls. The text and background colours have setters only.
 */
#include "com_kavello_layout_TextStyledElement.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(void, layout_TextStyledElement_SetFontFace, jlong element, jstring name) {
  Call<QOX_TextStyledElementSetFontFace>(env, element, name);
}
// The size is in points and is a double, so fractions such as 10.5 pass through.
NATIVE(void, layout_TextStyledElement_SetFontSize, jlong element, jdouble points) {
  Call<QOX_TextStyledElementSetFontSize>(env, element, points);
}
// Italic and bold are separate switches: setting one sends nothing about the other.
NATIVE(void, layout_TextStyledElement_SetItalic, jlong element, jboolean italic) {
  Call<QOX_TextStyledElementSetItalic>(env, element, italic);
}
NATIVE(void, layout_TextStyledElement_SetBold, jlong element, jboolean bold) {
  Call<QOX_TextStyledElementSetBold>(env, element, bold);
}
NATIVE(void, layout_TextStyledElement_SetTextColor, jlong element, jint red, jint green, jint blue) {
  Call<QOX_TextStyledElementSetTextColor>(env, element, red, green, blue);
}
NATIVE(void, layout_TextStyledElement_SetBackgroundColor, jlong element, jint red, jint green, jint blue) {
  Call<QOX_TextStyledElementSetBackgroundColor>(env, element, red, green, blue);
}
NATIVE(jstring, layout_TextStyledElement_GetFontFace, jlong element) {
  return Call<QOX_TextStyledElementGetFontFace>(env, element);
}
NATIVE(jdouble, layout_TextStyledElement_GetFontSize, jlong element) {
  return Call<QOX_TextStyledElementGetFontSize>(env, element);
}
NATIVE(jboolean, layout_TextStyledElement_IsItalic, jlong element) {
  return Call<QOX_TextStyledElementIsItalic>(env, element);
}
NATIVE(jboolean, layout_TextStyledElement_IsBold, jlong element) {
  return Call<QOX_TextStyledElementIsBold>(env, element);
}
