/*
 * Lets Java build, load, save and walk a set of highlights, which stays behind a handle from
 * HighlightsCreate until Delete. A walk starts with Begin, which takes the document, and goes on
 * with HasNext and Next. The GetCurrent methods read the place where the walk stands, so their
 * answers change with each Next.
 */
#include "com_kavello_pdf_Highlights.h"
#include "jni/frame/Call.h"
#include "jni/text/TextParts.h"

using namespace qox;
using namespace qox::java;

NATIVE(jlong, pdf_Highlights_HighlightsCreate) { return Call<QOX_HighlightsCreate>(env); }
NATIVE(void, pdf_Highlights_Add, jlong target, jlong source) { Call<QOX_HighlightsAdd>(env, target, source); }
NATIVE(void, pdf_Highlights_Delete, jlong highlights) { Call<QOX_HighlightsDestroy>(env, highlights); }
// One string stands for either a file or the text itself. It is passed on as it is, and telling
// the two apart is left to the C function.
NATIVE(void, pdf_Highlights_Load, jlong highlights, jstring file_or_text) {
  Call<QOX_HighlightsLoad>(env, highlights, file_or_text);
}
NATIVE(void, pdf_Highlights_Save, jlong highlights, jstring file) { Call<QOX_HighlightsSave>(env, highlights, file); }
NATIVE(jstring, pdf_Highlights_SaveToString, jlong highlights) {
  return Call<QOX_HighlightsSaveToString>(env, highlights);
}
NATIVE(void, pdf_Highlights_Clear, jlong highlights) { Call<QOX_HighlightsClear>(env, highlights); }
NATIVE(void, pdf_Highlights_Begin, jlong highlights, jlong doc) { Call<QOX_HighlightsBegin>(env, highlights, doc); }
NATIVE(jboolean, pdf_Highlights_HasNext, jlong highlights) { return Call<QOX_HighlightsHasNext>(env, highlights); }
NATIVE(void, pdf_Highlights_Next, jlong highlights) { Call<QOX_HighlightsNext>(env, highlights); }
NATIVE(jint, pdf_Highlights_GetCurrentPageNumber, jlong highlights) {
  return Call<QOX_HighlightsGetCurrentPageNumber>(env, highlights);
}
// This goes through QuadsOf because the C function gives a pointer and a count, which have to
// become one array. Two areas make an array of 16 numbers.
NATIVE(jdoubleArray, pdf_Highlights_GetCurrentQuads, jlong highlights) {
  return QuadsOf<QOX_HighlightsGetCurrentQuads>(env, reinterpret_cast<QOX_Highlights>(highlights));
}
NATIVE(jlong, pdf_Highlights_GetCurrentTextRange, jlong highlights) {
  return Call<QOX_HighlightsGetCurrentTextRange>(env, highlights);
}
