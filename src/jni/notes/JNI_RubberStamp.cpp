/*
 * Lets Java create rubber stamp annotations, either standard or custom, and set their icon and
 * opacity.
 */
#include "com_kavello_pdf_annots_RubberStamp.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_annots_RubberStamp_Create, jlong doc, jlong position) {
  return Call<QOX_RubberStampAnnotCreate>(env, doc, position);
}
// Takes the options as a further handle, which Java must already have before this call.
NATIVE(jlong, pdf_annots_RubberStamp_CreateCustom, jlong doc, jlong position, jlong options) {
  return Call<QOX_RubberStampAnnotCreateCustom>(env, doc, position, options);
}
NATIVE(jint, pdf_annots_RubberStamp_GetIcon, jlong annot) { return Call<QOX_RubberStampAnnotGetIcon>(env, annot); }
// SetIcon is overloaded in Java: __JI is the form with an int, and the one with a String goes to a
// library function of another name, SetIconName.
NATIVE(void, pdf_annots_RubberStamp_SetIcon__JI, jlong annot, jint icon) {
  Call<QOX_RubberStampAnnotSetIcon>(env, annot, icon);
}
NATIVE(jstring, pdf_annots_RubberStamp_GetIconName, jlong annot) {
  return Call<QOX_RubberStampAnnotGetIconName>(env, annot);
}
NATIVE(void, pdf_annots_RubberStamp_SetIcon__JLjava_lang_String_2, jlong annot, jstring name) {
  Call<QOX_RubberStampAnnotSetIconName>(env, annot, name);
}
// The opacity is passed on as given, with no clamping here, and has no getter in this group.
NATIVE(void, pdf_annots_RubberStamp_SetOpacity, jlong annot, jdouble opacity) {
  Call<QOX_RubberStampAnnotSetOpacity>(env, annot, opacity);
}
