/*
 * Answers Java's questions about a content item, whose record Java holds by its address in a
 * jlong. Each getter passes that address to one C function and returns a number or another handle,
 * while Destroy deletes the record itself, so no getter may follow it.
 */
#include "com_kavello_pdf_struct_ContentItem.h"
#include "jni/frame/Call.h"

using namespace qox::java;

// Delete needs the type that the record was made with, so a handle of another kind must not come
// here. A zero handle does nothing, as delete ignores null.
NATIVE(void, pdf_struct_ContentItem_Destroy, jlong item) { delete reinterpret_cast<QOX_ContentItem*>(item); }
NATIVE(jint, pdf_struct_ContentItem_GetType, jlong item) { return Call<QOX_ContentItemGetType>(env, item); }
NATIVE(jlong, pdf_struct_ContentItem_GetParent, jlong item) { return Call<QOX_ContentItemGetParent>(env, item); }
NATIVE(jlong, pdf_struct_ContentItem_GetPage, jlong item) { return Call<QOX_ContentItemGetPage>(env, item); }
NATIVE(jlong, pdf_struct_ContentItem_GetSDFObj, jlong item) { return Call<QOX_ContentItemGetSDFObj>(env, item); }
NATIVE(jint, pdf_struct_ContentItem_GetMCID, jlong item) { return Call<QOX_ContentItemGetMCID>(env, item); }
NATIVE(jlong, pdf_struct_ContentItem_GetContainingStm, jlong item) {
  return Call<QOX_ContentItemGetContainingStm>(env, item);
}
NATIVE(jlong, pdf_struct_ContentItem_GetStmOwner, jlong item) { return Call<QOX_ContentItemGetStmOwner>(env, item); }
NATIVE(jlong, pdf_struct_ContentItem_GetRefObj, jlong item) { return Call<QOX_ContentItemGetRefObj>(env, item); }
