/*
 * Walks through the content of a page or a stream for Java, element by element. A Begin method
 * starts the reader, Next and Current return element handles, and End closes what was begun.
 * FormBegin, PatternBegin and Type3FontBegin start on nested content with the same reader, so its
 * position is state shared by all these calls. The getters that take a name look up resources.
 */
#include "com_kavello_pdf_ElementReader.h"
#include "jni/frame/Call.h"
#include "jni/values/NumberIterator.h"

using namespace qox;
using namespace qox::java;

NATIVE(jlong, pdf_ElementReader_ElementReaderCreate) { return Call<QOX_ElementReaderCreate>(env); }
NATIVE(void, pdf_ElementReader_Destroy, jlong reader) { Call<QOX_ElementReaderDestroy>(env, reader); }
// Same C function as Begin2, with 0 for the context. It is written as jlong{0} because a bare 0 is
// an int, and handles go to Call as jlong.
NATIVE(void, pdf_ElementReader_Begin1, jlong reader, jlong page) {
  Call<QOX_ElementReaderBeginOnPage>(env, reader, page, jlong{0});
}
NATIVE(void, pdf_ElementReader_Begin2, jlong reader, jlong page, jlong context) {
  Call<QOX_ElementReaderBeginOnPage>(env, reader, page, context);
}
NATIVE(jlong, pdf_ElementReader_Next, jlong reader) { return Call<QOX_ElementReaderNext>(env, reader); }
NATIVE(jlong, pdf_ElementReader_Current, jlong reader) { return Call<QOX_ElementReaderCurrent>(env, reader); }
NATIVE(jboolean, pdf_ElementReader_End, jlong reader) { return Call<QOX_ElementReaderEnd>(env, reader); }
NATIVE(void, pdf_ElementReader_FormBegin, jlong reader) { Call<QOX_ElementReaderFormBegin>(env, reader); }
// Takes no pattern handle: the pattern comes from where the reader stands, and fill_pattern
// chooses between the one for filling and the one for stroking.
NATIVE(void, pdf_ElementReader_PatternBegin, jlong reader, jboolean fill_pattern, jboolean reset_ctm) {
  Call<QOX_ElementReaderPatternBegin>(env, reader, fill_pattern, reset_ctm);
}
NATIVE(void, pdf_ElementReader_Type3FontBegin, jlong reader, jlong character, jlong resources) {
  Call<QOX_ElementReaderType3FontBegin>(env, reader, character, resources);
}
// The result is a handle to an iterator over int32_t numbers, not an array, so CallForNumbers is
// told the number type. IsChanged asks about a single attribute instead.
NATIVE(jlong, pdf_ElementReader_GetChangesIterator, jlong reader) {
  return CallForNumbers<int32_t, QOX_ElementReaderGetChangesIterator>(env, reader);
}
NATIVE(jboolean, pdf_ElementReader_IsChanged, jlong reader, jint attribute) {
  return Call<QOX_ElementReaderIsChanged>(env, reader, attribute);
}
// Neither GetChangesIterator nor IsChanged calls this, so Java clears the list itself.
NATIVE(void, pdf_ElementReader_ClearChangeList, jlong reader) { Call<QOX_ElementReaderClearChangeList>(env, reader); }
NATIVE(jlong, pdf_ElementReader_GetFont, jlong reader, jstring name) {
  return Call<QOX_ElementReaderGetFont>(env, reader, name);
}
NATIVE(jlong, pdf_ElementReader_GetXObject, jlong reader, jstring name) {
  return Call<QOX_ElementReaderGetXObject>(env, reader, name);
}
NATIVE(jlong, pdf_ElementReader_GetShading, jlong reader, jstring name) {
  return Call<QOX_ElementReaderGetShading>(env, reader, name);
}
NATIVE(jlong, pdf_ElementReader_GetColorSpace, jlong reader, jstring name) {
  return Call<QOX_ElementReaderGetColorSpace>(env, reader, name);
}
NATIVE(jlong, pdf_ElementReader_GetPattern, jlong reader, jstring name) {
  return Call<QOX_ElementReaderGetPattern>(env, reader, name);
}
NATIVE(jlong, pdf_ElementReader_GetExtGState, jlong reader, jstring name) {
  return Call<QOX_ElementReaderGetExtGState>(env, reader, name);
}
// The three BeginStm methods end in one C function and differ in how many handles Java gives. Here
// resources and context are both 0; BeginStm2 leaves only the context at 0.
NATIVE(void, pdf_ElementReader_BeginStm1, jlong reader, jlong stream) {
  Call<QOX_ElementReaderBegin>(env, reader, stream, jlong{0}, jlong{0});
}
NATIVE(void, pdf_ElementReader_BeginStm2, jlong reader, jlong stream, jlong resources) {
  Call<QOX_ElementReaderBegin>(env, reader, stream, resources, jlong{0});
}
NATIVE(void, pdf_ElementReader_BeginStm3, jlong reader, jlong stream, jlong resources, jlong context) {
  Call<QOX_ElementReaderBegin>(env, reader, stream, resources, context);
}
