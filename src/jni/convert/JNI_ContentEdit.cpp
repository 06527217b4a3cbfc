/*
 * Edits content by XML between Begin and End; only Begin names the document, so order matters.
 */
#include "com_kavello_pdf_ContentEdit.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(void, pdf_ContentEdit_Begin, jlong doc) { Call<QOX_ContentEditBegin>(env, doc); }
NATIVE(jstring, pdf_ContentEdit_RunXML, jstring xml) { return Call<QOX_ContentEditRunXML>(env, xml); }
NATIVE(void, pdf_ContentEdit_End) { Call<QOX_ContentEditEnd>(env); }
