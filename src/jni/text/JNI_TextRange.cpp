/*
 * Gives Java the page, the areas and the text of a text range, along with a chosen count of text
 * before or after it. The range stays behind the handle from TextRangeCreate until Delete ends it.
 */
#include "com_kavello_pdf_TextRange.h"
#include "jni/frame/Call.h"
#include "jni/text/TextParts.h"

using namespace qox;
using namespace qox::java;

NATIVE(jlong, pdf_TextRange_TextRangeCreate) { return Call<QOX_TextRangeCreate>(env); }
NATIVE(void, pdf_TextRange_Delete, jlong range) { Call<QOX_TextRangeDestroy>(env, range); }
NATIVE(jint, pdf_TextRange_GetPageNumber, jlong range) { return Call<QOX_TextRangeGetPageNumber>(env, range); }
// Areas come as one flat array with eight numbers for each, so three of them make 24, and a count
// of zero gives an empty array.
NATIVE(jdoubleArray, pdf_TextRange_GetQuads, jlong range) {
  return QuadsOf<QOX_TextRangeGetQuads>(env, reinterpret_cast<QOX_TextRange>(range));
}
NATIVE(jstring, pdf_TextRange_GetText, jlong range) { return Call<QOX_TextRangeGetText>(env, range); }
NATIVE(jstring, pdf_TextRange_GetTextBefore, jlong range, jint count) {
  return Call<QOX_TextRangeGetTextBefore>(env, range, count);
}
NATIVE(jstring, pdf_TextRange_GetTextAfter, jlong range, jint count) {
  return Call<QOX_TextRangeGetTextAfter>(env, range, count);
}
