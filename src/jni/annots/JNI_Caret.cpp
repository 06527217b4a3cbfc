/*
 * Binds the Java Caret class to the QOX functions that create a caret annotation and read or write
 * its symbol string.
 */
#include "com_kavello_pdf_annots_Caret.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_annots_Caret_Create, jlong doc, jlong position) {
  return Call<QOX_CaretAnnotCreate>(env, doc, position);
}
NATIVE(jstring, pdf_annots_Caret_GetSymbol, jlong annot) { return Call<QOX_CaretAnnotGetSymbol>(env, annot); }
NATIVE(void, pdf_annots_Caret_SetSymbol, jlong annot, jstring symbol) {
  Call<QOX_CaretAnnotSetSymbol>(env, annot, symbol);
}
