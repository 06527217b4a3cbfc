/*
 * Makes signature widgets from a name, a field or a digital signature field, and passes each call
 * on to one library function by jlong handles.
 */
#include "com_kavello_pdf_annots_SignatureWidget.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_annots_SignatureWidget_CreateSigWidgetAndFieldWithName__JJLjava_lang_String_2, jlong doc,
       jlong position, jstring field_name) {
  return Call<QOX_SignatureWidgetCreate>(env, doc, position, field_name);
}
NATIVE(jlong, pdf_annots_SignatureWidget_CreateFromField, jlong doc, jlong position, jlong field) {
  return Call<QOX_SignatureWidgetCreateWithField>(env, doc, position, field);
}
// The last handle is of another kind than in CreateFromField, though both are plain jlong, so the
// compiler cannot catch a mix-up.
NATIVE(jlong, pdf_annots_SignatureWidget_CreateFromDigitalSignatureField, jlong doc, jlong position, jlong field) {
  return Call<QOX_SignatureWidgetCreateWithDigitalSignatureField>(env, doc, position, field);
}
NATIVE(jlong, pdf_annots_SignatureWidget_GetDigitalSignatureField, jlong widget) {
  return Call<QOX_SignatureWidgetGetDigitalSignatureField>(env, widget);
}
NATIVE(void, pdf_annots_SignatureWidget_CreateSignatureAppearance, jlong widget, jlong image) {
  Call<QOX_SignatureWidgetCreateSignatureAppearance>(env, widget, image);
}
NATIVE(jlong, pdf_annots_SignatureWidget_CreateSigWidgetAndFieldWithName__JJ, jlong doc, jlong position) {
  // The library function is the one used with a name and needs a string, so the address of this
  // local stands in for the handle.
  const std::u16string no_name;
  return Call<QOX_SignatureWidgetCreate>(env, doc, position, reinterpret_cast<jlong>(&no_name));
}
