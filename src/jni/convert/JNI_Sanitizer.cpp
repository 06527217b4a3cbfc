/*
 * Lists the content of a document that can be sanitized, as a string, and removes what the options
 * select.
 */
#include "com_kavello_pdf_Sanitizer.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jstring, pdf_Sanitizer_GetSanitizableContent, jlong doc) {
  return Call<QOX_SanitizerGetSanitizableContent>(env, doc);
}
NATIVE(void, pdf_Sanitizer_SanitizeDocument, jlong doc, jlong options) {
  Call<QOX_SanitizerSanitizeDocument>(env, doc, options);
}
