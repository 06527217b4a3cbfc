/*
 * Lets Java create a popup annotation, tie it to a parent annotation and open or close it. Create
 * takes no parent, so the link to one is made afterwards with SetParent.
 */
#include "com_kavello_pdf_annots_Popup.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_annots_Popup_Create, jlong doc, jlong position) {
  return Call<QOX_PopupAnnotCreate>(env, doc, position);
}
NATIVE(jlong, pdf_annots_Popup_GetParent, jlong annot) { return Call<QOX_PopupAnnotGetParent>(env, annot); }
NATIVE(void, pdf_annots_Popup_SetParent, jlong annot, jlong parent) {
  Call<QOX_PopupAnnotSetParent>(env, annot, parent);
}
NATIVE(jboolean, pdf_annots_Popup_IsOpen, jlong annot) { return Call<QOX_PopupAnnotIsOpen>(env, annot); }
NATIVE(void, pdf_annots_Popup_SetOpen, jlong annot, jboolean value) { Call<QOX_PopupAnnotSetOpen>(env, annot, value); }
