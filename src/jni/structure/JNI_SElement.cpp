/*
 * Gives Java a structure element: its type, texts, parent, tree root and kids. Java holds the
 * address of a record that SElementCreate or a getter such as GetParent returned, and passes it
 * back as the first argument of the other calls. Kids are reached by index, and IsContentItem
 * tells which of GetAsContentItem and GetAsStructElem suits the kid at that index. Destroy deletes
 * the record, so it comes last for a handle.
 */
#include "com_kavello_pdf_struct_SElement.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_struct_SElement_SElementCreate, jlong dict) { return Call<QOX_SElementCreate>(env, dict); }
// This frees the record by its own type and without a C function, so it takes structure element
// handles only. Zero is ignored, as delete does nothing on null.
NATIVE(void, pdf_struct_SElement_Destroy, jlong element) { delete reinterpret_cast<QOX_SElement*>(element); }
NATIVE(jboolean, pdf_struct_SElement_IsValid, jlong element) { return Call<QOX_SElementIsValid>(env, element); }
NATIVE(jstring, pdf_struct_SElement_GetType, jlong element) { return Call<QOX_SElementGetType>(env, element); }
NATIVE(jint, pdf_struct_SElement_GetNumKids, jlong element) { return Call<QOX_SElementGetNumKids>(env, element); }
NATIVE(jboolean, pdf_struct_SElement_IsContentItem, jlong element, jint index) {
  return Call<QOX_SElementIsContentItem>(env, element, index);
}
NATIVE(jlong, pdf_struct_SElement_GetAsContentItem, jlong element, jint index) {
  return Call<QOX_SElementGetAsContentItem>(env, element, index);
}
NATIVE(jlong, pdf_struct_SElement_GetAsStructElem, jlong element, jint index) {
  return Call<QOX_SElementGetAsStructElem>(env, element, index);
}
NATIVE(jlong, pdf_struct_SElement_GetParent, jlong element) { return Call<QOX_SElementGetParent>(env, element); }
NATIVE(jlong, pdf_struct_SElement_GetStructTreeRoot, jlong element) {
  return Call<QOX_SElementGetStructTreeRoot>(env, element);
}
// The title, the actual text and the alternative text each have such a question beside their
// getter, so Java can tell whether there is one before it reads it.
NATIVE(jboolean, pdf_struct_SElement_HasTitle, jlong element) { return Call<QOX_SElementHasTitle>(env, element); }
NATIVE(jstring, pdf_struct_SElement_GetTitle, jlong element) { return Call<QOX_SElementGetTitle>(env, element); }
// Unlike the title, the ID comes back as a handle and not as a string.
NATIVE(jlong, pdf_struct_SElement_GetID, jlong element) { return Call<QOX_SElementGetID>(env, element); }
NATIVE(jboolean, pdf_struct_SElement_HasActualText, jlong element) {
  return Call<QOX_SElementHasActualText>(env, element);
}
NATIVE(jstring, pdf_struct_SElement_GetActualText, jlong element) {
  return Call<QOX_SElementGetActualText>(env, element);
}
NATIVE(jboolean, pdf_struct_SElement_HasAlt, jlong element) { return Call<QOX_SElementHasAlt>(env, element); }
NATIVE(jstring, pdf_struct_SElement_GetAlt, jlong element) { return Call<QOX_SElementGetAlt>(env, element); }
NATIVE(jlong, pdf_struct_SElement_GetSDFObj, jlong element) { return Call<QOX_SElementGetSDFObj>(env, element); }
