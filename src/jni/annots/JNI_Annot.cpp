/*
 * Gives Java access to annotations by passing each call on to a C function through Call.
 * Annotations, pages, rectangles, dates, colours and border styles travel as jlong handles, so
 * their kinds are not checked by the compiler. Most functions only forward their arguments;
 * setting a unique id converts its text first, and setting the date to now combines two C calls.
 * The functions with BS in their names work on a border style handle, which SetBorderStyle then
 * applies to an annotation.
 */
#include "base/text/UString.h"
#include "com_kavello_pdf_Annot.h"
#include "jni/frame/Call.h"

using namespace qox;
using namespace qox::java;

NATIVE(jlong, pdf_Annot_Create, jlong doc, jint type, jlong position) {
  return Call<QOX_AnnotCreate>(env, doc, type, position);
}
NATIVE(jboolean, pdf_Annot_IsValid, jlong annot) { return Call<QOX_AnnotIsValid>(env, annot); }
NATIVE(jint, pdf_Annot_GetType, jlong annot) { return Call<QOX_AnnotGetType>(env, annot); }
NATIVE(jboolean, pdf_Annot_IsMarkup, jlong annot) { return Call<QOX_AnnotIsMarkup>(env, annot); }
NATIVE(jlong, pdf_Annot_GetRect, jlong annot) { return Call<QOX_AnnotGetRect>(env, annot); }
NATIVE(jlong, pdf_Annot_GetVisibleContentBox, jlong annot) { return Call<QOX_AnnotGetVisibleContentBox>(env, annot); }
NATIVE(void, pdf_Annot_SetRect, jlong annot, jlong rect) { Call<QOX_AnnotSetRect>(env, annot, rect); }
NATIVE(jstring, pdf_Annot_GetContents, jlong annot) { return Call<QOX_AnnotGetContents>(env, annot); }
NATIVE(void, pdf_Annot_SetContents, jlong annot, jstring text) { Call<QOX_AnnotSetContents>(env, annot, text); }
NATIVE(jlong, pdf_Annot_GetTriggerAction, jlong annot, jint event) {
  return Call<QOX_AnnotGetTriggerAction>(env, annot, event);
}
NATIVE(jlong, pdf_Annot_GetPage, jlong annot) { return Call<QOX_AnnotGetPage>(env, annot); }
NATIVE(void, pdf_Annot_SetPage, jlong annot, jlong page) { Call<QOX_AnnotSetPage>(env, annot, page); }
// Returns a handle, although SetUniqueID takes a string.
NATIVE(jlong, pdf_Annot_GetUniqueID, jlong annot) { return Call<QOX_AnnotGetUniqueID>(env, annot); }
// Does not use Call, because the C function wants a byte pointer and a length instead of one
// string argument.
NATIVE(void, pdf_Annot_SetUniqueID, jlong annot, jstring id) {
  Enter(env, [&] {
    // This has to be a named variable: the C function gets a pointer into its bytes, which must
    // stay alive until the call has returned.
    const auto text = UString(UStringRef(ReadString(env, id))).ConvertToPDFText();
    Check([&] {
      // The length is passed along, so a zero byte inside the converted text does not cut the id
      // short.
      return QOX_AnnotSetUniqueID(reinterpret_cast<QOX_Annot>(annot), reinterpret_cast<const char*>(text.data()),
                                  static_cast<uint32_t>(text.size()));
    });
  });
}
NATIVE(jlong, pdf_Annot_GetDate, jlong annot) { return Call<QOX_AnnotGetDate>(env, annot); }
NATIVE(void, pdf_Annot_SetDate, jlong annot, jlong date) { Call<QOX_AnnotSetDate>(env, annot, date); }
NATIVE(jboolean, pdf_Annot_GetFlag, jlong annot, jint flag) { return Call<QOX_AnnotGetFlag>(env, annot, flag); }
NATIVE(void, pdf_Annot_SetFlag, jlong annot, jint flag, jboolean value) {
  Call<QOX_AnnotSetFlag>(env, annot, flag, value);
}
NATIVE(jint, pdf_Annot_GetStructParent, jlong annot) { return Call<QOX_AnnotGetStructParent>(env, annot); }
NATIVE(void, pdf_Annot_SetStructParent, jlong annot, jint key) { Call<QOX_AnnotSetStructParent>(env, annot, key); }
NATIVE(jlong, pdf_Annot_GetOptionalContent, jlong annot) { return Call<QOX_AnnotGetOptionalContent>(env, annot); }
NATIVE(void, pdf_Annot_SetOptionalContent, jlong annot, jlong content) {
  Call<QOX_AnnotSetOptionalContent>(env, annot, content);
}
NATIVE(jlong, pdf_Annot_GetColorAsRGB, jlong annot) { return Call<QOX_AnnotGetColorAsRGB>(env, annot); }
NATIVE(jlong, pdf_Annot_GetColorAsCMYK, jlong annot) { return Call<QOX_AnnotGetColorAsCMYK>(env, annot); }
NATIVE(jlong, pdf_Annot_GetColorAsGray, jlong annot) { return Call<QOX_AnnotGetColorAsGray>(env, annot); }
NATIVE(jint, pdf_Annot_GetColorCompNum, jlong annot) { return Call<QOX_AnnotGetColorCompNum>(env, annot); }
// The colour handle does not travel alone: the caller states how many components count, and the
// number is passed on unchecked.
NATIVE(void, pdf_Annot_SetColor, jlong annot, jlong color, jint component_count) {
  Call<QOX_AnnotSetColor>(env, annot, color, component_count);
}
NATIVE(jint, pdf_Annot_GetRotation, jlong annot) { return Call<QOX_AnnotGetRotation>(env, annot); }
NATIVE(void, pdf_Annot_SetRotation, jlong annot, jint degrees) { Call<QOX_AnnotSetRotation>(env, annot, degrees); }
// OptionalText gives Call another argument type than a plain jstring, so the name is handled
// differently from the one in SetActiveAppearanceState. The three functions for reading, setting
// and removing an appearance have to agree on this.
NATIVE(jlong, pdf_Annot_GetAppearance, jlong annot, jint state, jstring name) {
  return Call<QOX_AnnotGetAppearance>(env, annot, state, OptionalText{name});
}
NATIVE(void, pdf_Annot_SetAppearance, jlong annot, jlong form, jint state, jstring name) {
  Call<QOX_AnnotSetAppearance>(env, annot, form, state, OptionalText{name});
}
NATIVE(void, pdf_Annot_RemoveAppearance, jlong annot, jint state, jstring name) {
  Call<QOX_AnnotRemoveAppearance>(env, annot, state, OptionalText{name});
}
NATIVE(jstring, pdf_Annot_GetActiveAppearanceState, jlong annot) {
  return Call<QOX_AnnotGetActiveAppearanceState>(env, annot);
}
NATIVE(void, pdf_Annot_SetActiveAppearanceState, jlong annot, jstring name) {
  Call<QOX_AnnotSetActiveAppearanceState>(env, annot, name);
}
NATIVE(void, pdf_Annot_RefreshAppearance, jlong annot) { Call<QOX_AnnotRefreshAppearance>(env, annot); }
// This variant has a Java name of its own instead of being an overload, so it needs no suffix with
// argument types.
NATIVE(void, pdf_Annot_RefreshAppearanceRefreshOptions, jlong annot, jlong options) {
  Call<QOX_AnnotRefreshAppearanceRefreshOptions>(env, annot, options);
}
// Takes the same arguments as SetRect but calls a different C function, so the two are not
// interchangeable.
NATIVE(void, pdf_Annot_Resize, jlong annot, jlong rect) { Call<QOX_AnnotResize>(env, annot, rect); }
NATIVE(void, pdf_Annot_Flatten, jlong annot, jlong page) { Call<QOX_AnnotFlatten>(env, annot, page); }
NATIVE(jstring, pdf_Annot_GetCustomData, jlong annot, jstring key) {
  return Call<QOX_AnnotGetCustomData>(env, annot, key);
}
NATIVE(void, pdf_Annot_SetCustomData, jlong annot, jstring key, jstring value) {
  Call<QOX_AnnotSetCustomData>(env, annot, key, value);
}
NATIVE(void, pdf_Annot_DeleteCustomData, jlong annot, jstring key) { Call<QOX_AnnotDeleteCustomData>(env, annot, key); }
// The suffix lists four ints, because the Java method is overloaded. The width is a whole number
// here, while BSSetWidth takes a jdouble.
NATIVE(jlong, pdf_Annot_BorderStyleCreate__IIII, jint style, jint width, jint hr, jint vr) {
  return Call<QOX_AnnotBorderStyleCreate>(env, style, width, hr, vr);
}
// In the suffix _3 stands for an opening bracket, so _3D is a double array, here the dash pattern.
NATIVE(jlong, pdf_Annot_BorderStyleCreate__IIII_3D, jint style, jint width, jint hr, jint vr, jdoubleArray dash) {
  return Call<QOX_AnnotBorderStyleCreateWithDashPattern>(env, style, width, hr, vr, dash);
}
NATIVE(void, pdf_Annot_BorderStyleDestroy, jlong border) { Call<QOX_AnnotBorderStyleDestroy>(env, border); }
NATIVE(jlong, pdf_Annot_GetBorderStyle, jlong annot) { return Call<QOX_AnnotGetBorderStyle>(env, annot); }
NATIVE(void, pdf_Annot_SetBorderStyle, jlong annot, jlong border) {
  // The C function takes one argument more than Java passes. It is fixed to false, and written as
  // a jboolean so that Call sees a JNI type.
  Call<QOX_AnnotSetBorderStyle>(env, annot, border, jboolean{false});
}
NATIVE(void, pdf_Annot_SetDateToNow, jlong annot) {
  // The date lives on the stack and its address is cast to a jlong, the form in which handles from
  // Java arrive, so that Call can be used for both steps. The first call has to fill it before the
  // second gives it to the annotation.
  QOX_Date now = {};
  Call<QOX_DateSetCurrentTime>(env, reinterpret_cast<jlong>(&now));
  Call<QOX_AnnotSetDate>(env, annot, reinterpret_cast<jlong>(&now));
}
NATIVE(jint, pdf_Annot_BSGetStyle, jlong border) { return Call<QOX_AnnotBorderStyleGetStyle>(env, border); }
NATIVE(void, pdf_Annot_BSSetStyle, jlong border, jint value) { Call<QOX_AnnotBorderStyleSetStyle>(env, border, value); }
NATIVE(jint, pdf_Annot_BSGetHR, jlong border) {
  // The cast turns the C result into the jint that Java declares. BSGetVR does the same, while
  // BSGetWidth returns its jdouble without one.
  return static_cast<jint>(Call<QOX_AnnotBorderStyleGetHR>(env, border));
}
NATIVE(void, pdf_Annot_BSSetHR, jlong border, jint value) { Call<QOX_AnnotBorderStyleSetHR>(env, border, value); }
NATIVE(jint, pdf_Annot_BSGetVR, jlong border) {
  return static_cast<jint>(Call<QOX_AnnotBorderStyleGetVR>(env, border));
}
NATIVE(void, pdf_Annot_BSSetVR, jlong border, jint value) { Call<QOX_AnnotBorderStyleSetVR>(env, border, value); }
NATIVE(jdouble, pdf_Annot_BSGetWidth, jlong border) { return Call<QOX_AnnotBorderStyleGetWidth>(env, border); }
NATIVE(void, pdf_Annot_BSSetWidth, jlong border, jdouble value) {
  Call<QOX_AnnotBorderStyleSetWidth>(env, border, value);
}
NATIVE(jdoubleArray, pdf_Annot_BSGetDash, jlong border) {
  // CallFor is told the Java result type, here an array of doubles, where the other getters use
  // plain Call.
  return CallFor<jdoubleArray, QOX_AnnotBorderStyleGetDashPattern>(env, border);
}
// Replaces the pattern of an existing border style; a pattern can also be given on creation
// through the overload with an array.
NATIVE(void, pdf_Annot_BSSetDash, jlong border, jdoubleArray value) {
  Call<QOX_AnnotBorderStyleSetDashPattern>(env, border, value);
}
