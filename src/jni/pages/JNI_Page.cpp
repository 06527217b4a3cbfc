// Pages for Java.
#include "com_kavello_pdf_Page.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jboolean, pdf_Page_IsValid, jlong page) { return Call<QOX_PageIsValid>(env, page); }
NATIVE(jint, pdf_Page_GetIndex, jlong page) { return Call<QOX_PageGetIndex>(env, page); }
NATIVE(jlong, pdf_Page_GetBox, jlong page, jint box) { return Call<QOX_PageGetBox>(env, page, box); }
NATIVE(void, pdf_Page_SetBox, jlong page, jint box, jlong rect) { Call<QOX_PageSetBox>(env, page, box, rect); }
NATIVE(jlong, pdf_Page_GetVisibleContentBox, jlong page) { return Call<QOX_PageGetVisibleContentBox>(env, page); }
NATIVE(jdouble, pdf_Page_GetPageWidth, jlong page, jint box) { return Call<QOX_PageGetPageWidth>(env, page, box); }
NATIVE(jdouble, pdf_Page_GetPageHeight, jlong page, jint box) { return Call<QOX_PageGetPageHeight>(env, page, box); }
NATIVE(jint, pdf_Page_GetRotation, jlong page) { return Call<QOX_PageGetRotation>(env, page); }
NATIVE(void, pdf_Page_SetRotation, jlong page, jint rotation) { Call<QOX_PageSetRotation>(env, page, rotation); }
NATIVE(jint, pdf_Page_GetNumAnnots, jlong page) { return Call<QOX_PageGetNumAnnots>(env, page); }
NATIVE(void, pdf_Page_Scale, jlong page, jdouble scale) { Call<QOX_PageScale>(env, page, scale); }
NATIVE(jboolean, pdf_Page_HasTransition, jlong page) { return Call<QOX_PageHasTransition>(env, page); }
NATIVE(jdouble, pdf_Page_GetUserUnitSize, jlong page) { return Call<QOX_PageGetUserUnitSize>(env, page); }
NATIVE(void, pdf_Page_SetUserUnitSize, jlong page, jdouble size) { Call<QOX_PageSetUserUnitSize>(env, page, size); }
