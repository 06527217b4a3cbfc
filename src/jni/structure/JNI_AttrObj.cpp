/*
 * Fetches the owner of an attribute object for Java as a string, by one C call on its handle.
 */
#include "com_kavello_pdf_struct_AttrObj.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jstring, pdf_struct_AttrObj_GetOwner, jlong attributes) { return Call<QOX_AttrObjGetOwner>(env, attributes); }
