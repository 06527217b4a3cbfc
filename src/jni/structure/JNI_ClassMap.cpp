/*
 * Lets Java ask whether a class map is valid, by one C call on its handle.
 */
#include "com_kavello_pdf_struct_ClassMap.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jboolean, pdf_struct_ClassMap_IsValid, jlong map) { return Call<QOX_ClassMapIsValid>(env, map); }
