/*
 * Gives Java access to the graphics state of PDF content, with nearly every function working on a
 * state handle. Nothing is cached here: apart from GetDashes, each function makes a single C API
 * call through Call and passes its arguments on in the order they came. Matrices, colours,
 * patterns, fonts, functions and masks travel as jlong handles, and choices such as line caps and
 * blend modes as jint. The compiler therefore cannot tell one kind of handle or choice from
 * another, and a swapped pair would still build.
 */
#include "com_kavello_pdf_GState.h"
#include "jni/frame/Call.h"

using namespace qox::java;

// The matrix comes back as a handle, not as six numbers, so it can be passed straight to the JJ
// form of SetTransform or Concat.
NATIVE(jlong, pdf_GState_GetTransform, jlong state) { return Call<QOX_GStateGetTransform>(env, state); }
// The suffix is the JNI signature that separates the two overloads: JJ takes a matrix handle,
// while JDDDDDD takes the six numbers themselves. Each form has its own C function, so a change to
// one does not reach the other.
NATIVE(void, pdf_GState_SetTransform__JJ, jlong state, jlong transform) {
  Call<QOX_GStateSetTransformMatrix>(env, state, transform);
}
// The six numbers are passed on by position, and since all are doubles, a change of order would
// compile and give a different matrix.
NATIVE(void, pdf_GState_SetTransform__JDDDDDD, jlong state, jdouble a, jdouble b, jdouble c, jdouble d, jdouble h,
       jdouble v) {
  Call<QOX_GStateSetTransform>(env, state, a, b, c, d, h, v);
}
// Overloaded in the same way as SetTransform, by handle or by six numbers, and again with a
// separate C function for each form.
NATIVE(void, pdf_GState_Concat__JJ, jlong state, jlong matrix) { Call<QOX_GStateConcatMatrix>(env, state, matrix); }
NATIVE(void, pdf_GState_Concat__JDDDDDD, jlong state, jdouble a, jdouble b, jdouble c, jdouble d, jdouble h,
       jdouble v) {
  Call<QOX_GStateConcat>(env, state, a, b, c, d, h, v);
}
// Stroke and fill are kept apart throughout: colour space, colour and pattern each have one getter
// for either side, so code that needs both must ask twice.
NATIVE(jlong, pdf_GState_GetStrokeColorSpace, jlong state) { return Call<QOX_GStateGetStrokeColorSpace>(env, state); }
NATIVE(jlong, pdf_GState_GetFillColorSpace, jlong state) { return Call<QOX_GStateGetFillColorSpace>(env, state); }
NATIVE(jlong, pdf_GState_GetStrokeColor, jlong state) { return Call<QOX_GStateGetStrokeColor>(env, state); }
NATIVE(jlong, pdf_GState_GetFillColor, jlong state) { return Call<QOX_GStateGetFillColor>(env, state); }
NATIVE(jlong, pdf_GState_GetStrokePattern, jlong state) { return Call<QOX_GStateGetStrokePattern>(env, state); }
NATIVE(jlong, pdf_GState_GetFillPattern, jlong state) { return Call<QOX_GStateGetFillPattern>(env, state); }
// In PDF a colour's components are read in the current colour space, so set the space before the
// colour that relies on it.
NATIVE(void, pdf_GState_SetStrokeColorSpace, jlong state, jlong space) {
  Call<QOX_GStateSetStrokeColorSpace>(env, state, space);
}
NATIVE(void, pdf_GState_SetFillColorSpace, jlong state, jlong space) {
  Call<QOX_GStateSetFillColorSpace>(env, state, space);
}
// The Pt in the name is needed to keep this apart from the pattern form below. A colour and a
// pattern are both jlong handles, so two overloads would share the signature JJ, and Java could
// not declare them both.
NATIVE(void, pdf_GState_SetStrokeColorPt, jlong state, jlong color) {
  Call<QOX_GStateSetStrokeColorWithColorPt>(env, state, color);
}
NATIVE(void, pdf_GState_SetFillColorPt, jlong state, jlong color) {
  Call<QOX_GStateSetFillColorWithColorPt>(env, state, color);
}
// The second handle must be a pattern here. A colour handle has the same type and would be
// accepted by the compiler, but belongs in SetStrokeColorPt.
NATIVE(void, pdf_GState_SetStrokeColor__JJ, jlong state, jlong pattern) {
  Call<QOX_GStateSetStrokeColorWithPattern>(env, state, pattern);
}
NATIVE(void, pdf_GState_SetFillColor__JJ, jlong state, jlong pattern) {
  Call<QOX_GStateSetFillColorWithPattern>(env, state, pattern);
}
// The three-handle form sets a pattern together with a colour, as PDF needs for uncoloured tiling
// patterns, which take their colour from outside. The pattern comes before the colour.
NATIVE(void, pdf_GState_SetStrokeColor__JJJ, jlong state, jlong pattern, jlong color) {
  Call<QOX_GStateSetStrokeColor>(env, state, pattern, color);
}
NATIVE(void, pdf_GState_SetFillColor__JJJ, jlong state, jlong pattern, jlong color) {
  Call<QOX_GStateSetFillColor>(env, state, pattern, color);
}
NATIVE(jdouble, pdf_GState_GetLineWidth, jlong state) { return Call<QOX_GStateGetLineWidth>(env, state); }
// Cap and join cross as the C API's integer values with no translation here, so the Java constants
// must hold the same numbers.
NATIVE(jint, pdf_GState_GetLineCap, jlong state) { return Call<QOX_GStateGetLineCap>(env, state); }
NATIVE(jint, pdf_GState_GetLineJoin, jlong state) { return Call<QOX_GStateGetLineJoin>(env, state); }
NATIVE(jdouble, pdf_GState_GetMiterLimit, jlong state) { return Call<QOX_GStateGetMiterLimit>(env, state); }
// Uses Enter directly because the C function fills a caller's buffer, which one Call cannot size
// and turn into a Java array. It asks for the count, makes room, fetches the values and copies
// them out.
NATIVE(jdoubleArray, pdf_GState_GetDashes, jlong state) {
  return Enter(env, [&] {
    const auto handle = reinterpret_cast<QOX_GState>(state);
    int32_t count = 0;
    // A null buffer makes this a query for the length only. With the dashes 3 and 2, count becomes
    // 2.
    Check([&] { return QOX_GStateGetDashes(handle, nullptr, &count); });
    // The vector must have its full size before the second call, which writes through data() and
    // cannot make it grow. A count of 0 gives an empty vector and so an empty Java array.
    std::vector<double> dashes(count);
    Check([&] { return QOX_GStateGetDashes(handle, dashes.data(), &count); });
    // The length of the Java array is that of the vector, which means the count from the first
    // call.
    return NewArray(env, dashes);
  });
}
// Dashes and phase are read through separate getters but written together by SetDashPattern, so
// changing only one of them means reading the other first and passing it back.
NATIVE(jdouble, pdf_GState_GetPhase, jlong state) { return Call<QOX_GStateGetPhase>(env, state); }
NATIVE(void, pdf_GState_SetLineWidth, jlong state, jdouble width) { Call<QOX_GStateSetLineWidth>(env, state, width); }
NATIVE(void, pdf_GState_SetLineCap, jlong state, jint cap) { Call<QOX_GStateSetLineCap>(env, state, cap); }
NATIVE(void, pdf_GState_SetLineJoin, jlong state, jint join) { Call<QOX_GStateSetLineJoin>(env, state, join); }
NATIVE(void, pdf_GState_SetMiterLimit, jlong state, jdouble limit) { Call<QOX_GStateSetMiterLimit>(env, state, limit); }
NATIVE(void, pdf_GState_SetDashPattern, jlong state, jdoubleArray dashes, jdouble phase) {
  Call<QOX_GStateSetDashPattern>(env, state, dashes, phase);
}
// Font and size are also read separately and set in one call, as SetFont takes both. To change
// just the size, pass the handle from GetFont along with the new number.
NATIVE(jlong, pdf_GState_GetFont, jlong state) { return Call<QOX_GStateGetFont>(env, state); }
NATIVE(jdouble, pdf_GState_GetFontSize, jlong state) { return Call<QOX_GStateGetFontSize>(env, state); }
NATIVE(jdouble, pdf_GState_GetCharSpacing, jlong state) { return Call<QOX_GStateGetCharSpacing>(env, state); }
NATIVE(jdouble, pdf_GState_GetWordSpacing, jlong state) { return Call<QOX_GStateGetWordSpacing>(env, state); }
NATIVE(jdouble, pdf_GState_GetHorizontalScale, jlong state) { return Call<QOX_GStateGetHorizontalScale>(env, state); }
NATIVE(jdouble, pdf_GState_GetLeading, jlong state) { return Call<QOX_GStateGetLeading>(env, state); }
// The mode is an integer passed through unchanged in both directions, so no range check happens at
// this level.
NATIVE(jint, pdf_GState_GetTextRenderMode, jlong state) { return Call<QOX_GStateGetTextRenderMode>(env, state); }
NATIVE(jdouble, pdf_GState_GetTextRise, jlong state) { return Call<QOX_GStateGetTextRise>(env, state); }
NATIVE(jboolean, pdf_GState_IsTextKnockout, jlong state) { return Call<QOX_GStateIsTextKnockout>(env, state); }
NATIVE(void, pdf_GState_SetFont, jlong state, jlong font, jdouble size) {
  Call<QOX_GStateSetFont>(env, state, font, size);
}
NATIVE(void, pdf_GState_SetCharSpacing, jlong state, jdouble spacing) {
  Call<QOX_GStateSetCharSpacing>(env, state, spacing);
}
NATIVE(void, pdf_GState_SetWordSpacing, jlong state, jdouble spacing) {
  Call<QOX_GStateSetWordSpacing>(env, state, spacing);
}
// The value is a percentage, not a factor: 100 is the normal width in PDF, and 50 makes glyphs
// half as wide.
NATIVE(void, pdf_GState_SetHorizontalScale, jlong state, jdouble percent) {
  Call<QOX_GStateSetHorizontalScale>(env, state, percent);
}
NATIVE(void, pdf_GState_SetLeading, jlong state, jdouble leading) { Call<QOX_GStateSetLeading>(env, state, leading); }
NATIVE(void, pdf_GState_SetTextRenderMode, jlong state, jint mode) {
  Call<QOX_GStateSetTextRenderMode>(env, state, mode);
}
NATIVE(void, pdf_GState_SetTextRise, jlong state, jdouble rise) { Call<QOX_GStateSetTextRise>(env, state, rise); }
NATIVE(void, pdf_GState_SetTextKnockout, jlong state, jboolean knockout) {
  Call<QOX_GStateSetTextKnockout>(env, state, knockout);
}
NATIVE(jint, pdf_GState_GetBlendMode, jlong state) { return Call<QOX_GStateGetBlendMode>(env, state); }
// Fill and stroke opacity are independent values. In PDF both run from 0.0, fully transparent, to
// 1.0, fully opaque.
NATIVE(jdouble, pdf_GState_GetFillOpacity, jlong state) { return Call<QOX_GStateGetFillOpacity>(env, state); }
NATIVE(jdouble, pdf_GState_GetStrokeOpacity, jlong state) { return Call<QOX_GStateGetStrokeOpacity>(env, state); }
NATIVE(jboolean, pdf_GState_GetAISFlag, jlong state) { return Call<QOX_GStateGetAISFlag>(env, state); }
NATIVE(jlong, pdf_GState_GetSoftMask, jlong state) { return Call<QOX_GStateGetSoftMask>(env, state); }
// There is a getter for this matrix but no setter beside it; SetSoftMask takes the mask alone.
NATIVE(jlong, pdf_GState_GetSoftMaskTransform, jlong state) { return Call<QOX_GStateGetSoftMaskTransform>(env, state); }
NATIVE(void, pdf_GState_SetBlendMode, jlong state, jint mode) { Call<QOX_GStateSetBlendMode>(env, state, mode); }
NATIVE(void, pdf_GState_SetFillOpacity, jlong state, jdouble opacity) {
  Call<QOX_GStateSetFillOpacity>(env, state, opacity);
}
NATIVE(void, pdf_GState_SetStrokeOpacity, jlong state, jdouble opacity) {
  Call<QOX_GStateSetStrokeOpacity>(env, state, opacity);
}
// The parameter name spells out the flag: true means that alpha is treated as shape, false that it
// is treated as opacity.
NATIVE(void, pdf_GState_SetAISFlag, jlong state, jboolean alpha_is_shape) {
  Call<QOX_GStateSetAISFlag>(env, state, alpha_is_shape);
}
NATIVE(void, pdf_GState_SetSoftMask, jlong state, jlong mask) { Call<QOX_GStateSetSoftMask>(env, state, mask); }
NATIVE(jint, pdf_GState_GetRenderingIntent, jlong state) { return Call<QOX_GStateGetRenderingIntent>(env, state); }
// Needs no state handle, only the name of an intent. It turns the name into an integer, the form
// in which SetRenderingIntent takes an intent.
NATIVE(jint, pdf_GState_GetRenderingIntentType, jstring name) {
  return Call<QOX_GStateGetRenderingIntentType>(env, name);
}
NATIVE(jdouble, pdf_GState_GetFlatness, jlong state) { return Call<QOX_GStateGetFlatness>(env, state); }
NATIVE(jdouble, pdf_GState_GetSmoothnessTolerance, jlong state) {
  return Call<QOX_GStateGetSmoothnessTolerance>(env, state);
}
NATIVE(jboolean, pdf_GState_GetAutoStrokeAdjust, jlong state) {
  return Call<QOX_GStateGetAutoStrokeAdjust>(env, state);
}
// Overprint has a switch for strokes and another for fills, while the mode is one integer for the
// state, with no stroke or fill form.
NATIVE(jboolean, pdf_GState_GetStrokeOverprint, jlong state) { return Call<QOX_GStateGetStrokeOverprint>(env, state); }
NATIVE(jboolean, pdf_GState_GetFillOverprint, jlong state) { return Call<QOX_GStateGetFillOverprint>(env, state); }
NATIVE(jint, pdf_GState_GetOverprintMode, jlong state) { return Call<QOX_GStateGetOverprintMode>(env, state); }
NATIVE(jlong, pdf_GState_GetTransferFunct, jlong state) { return Call<QOX_GStateGetTransferFunct>(env, state); }
NATIVE(jlong, pdf_GState_GetBlackGenFunct, jlong state) { return Call<QOX_GStateGetBlackGenFunct>(env, state); }
NATIVE(jlong, pdf_GState_GetUCRFunct, jlong state) { return Call<QOX_GStateGetUCRFunct>(env, state); }
NATIVE(jlong, pdf_GState_GetHalftone, jlong state) { return Call<QOX_GStateGetHalftone>(env, state); }
NATIVE(void, pdf_GState_SetRenderingIntent, jlong state, jint intent) {
  Call<QOX_GStateSetRenderingIntent>(env, state, intent);
}
NATIVE(void, pdf_GState_SetFlatness, jlong state, jdouble flatness) {
  Call<QOX_GStateSetFlatness>(env, state, flatness);
}
NATIVE(void, pdf_GState_SetSmoothnessTolerance, jlong state, jdouble tolerance) {
  Call<QOX_GStateSetSmoothnessTolerance>(env, state, tolerance);
}
NATIVE(void, pdf_GState_SetAutoStrokeAdjust, jlong state, jboolean adjust) {
  Call<QOX_GStateSetAutoStrokeAdjust>(env, state, adjust);
}
NATIVE(void, pdf_GState_SetStrokeOverprint, jlong state, jboolean overprint) {
  Call<QOX_GStateSetStrokeOverprint>(env, state, overprint);
}
NATIVE(void, pdf_GState_SetFillOverprint, jlong state, jboolean overprint) {
  Call<QOX_GStateSetFillOverprint>(env, state, overprint);
}
NATIVE(void, pdf_GState_SetOverprintMode, jlong state, jint mode) {
  Call<QOX_GStateSetOverprintMode>(env, state, mode);
}
// The function is passed as a handle, like those for black generation and undercolour removal. The
// three setters have the same parameter types, so only the C function named in Call decides which
// entry is changed.
NATIVE(void, pdf_GState_SetTransferFunct, jlong state, jlong function) {
  Call<QOX_GStateSetTransferFunct>(env, state, function);
}
NATIVE(void, pdf_GState_SetBlackGenFunct, jlong state, jlong function) {
  Call<QOX_GStateSetBlackGenFunct>(env, state, function);
}
NATIVE(void, pdf_GState_SetUCRFunct, jlong state, jlong function) { Call<QOX_GStateSetUCRFunct>(env, state, function); }
NATIVE(void, pdf_GState_SetHalftone, jlong state, jlong halftone) { Call<QOX_GStateSetHalftone>(env, state, halftone); }
