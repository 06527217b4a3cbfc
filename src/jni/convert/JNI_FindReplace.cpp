/*
 * Finds text in a document and replaces it in one call, guided by options.
 */
#include "com_kavello_pdf_FindReplace.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(void, pdf_FindReplace_FindReplaceText, jlong doc, jstring find, jstring replacement, jlong options) {
  Call<QOX_FindReplaceFindReplaceTextWithOptsObj>(env, doc, find, replacement, options);
}
