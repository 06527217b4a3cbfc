/*
 * Lets Java write PDF content one element at a time. Each function hands its arguments, in the
 * same order, to one C API function through Call. The writer handle is what links the calls:
 * create it, open it with one of the Begin forms, write, close it with End, and destroy it last.
 */
#include "com_kavello_pdf_ElementWriter.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_ElementWriter_ElementWriterCreate) { return Call<QOX_ElementWriterCreate>(env); }
NATIVE(void, pdf_ElementWriter_Destroy, jlong writer) { Call<QOX_ElementWriterDestroy>(env, writer); }
// JNI tells overloaded natives apart by the argument signature after the double underscore. JJIZZJ
// stands for long, long, int, boolean, boolean, long, so a changed parameter needs a changed
// suffix here and a changed Java declaration, or the JVM cannot bind the method.
NATIVE(void, pdf_ElementWriter_Begin__JJIZZJ, jlong writer, jlong page, jint placement, jboolean page_coordinates,
       jboolean compress, jlong resources) {
  Call<QOX_ElementWriterBeginOnPage>(env, writer, page, placement, page_coordinates, compress, resources);
}
NATIVE(void, pdf_ElementWriter_Begin__JJZ, jlong writer, jlong doc, jboolean compress) {
  Call<QOX_ElementWriterBegin>(env, writer, doc, compress);
}
NATIVE(void, pdf_ElementWriter_BeginObj, jlong writer, jlong stream, jboolean compress, jlong resources) {
  Call<QOX_ElementWriterBeginOnObj>(env, writer, stream, compress, resources);
}
NATIVE(jlong, pdf_ElementWriter_End, jlong writer) { return Call<QOX_ElementWriterEnd>(env, writer); }
NATIVE(void, pdf_ElementWriter_WriteElement, jlong writer, jlong element) {
  Call<QOX_ElementWriterWriteElement>(env, writer, element);
}
NATIVE(void, pdf_ElementWriter_WritePlacedElement, jlong writer, jlong element) {
  Call<QOX_ElementWriterWritePlacedElement>(env, writer, element);
}
NATIVE(void, pdf_ElementWriter_WriteGStateChanges, jlong writer, jlong element) {
  Call<QOX_ElementWriterWriteGStateChanges>(env, writer, element);
}
NATIVE(void, pdf_ElementWriter_SetDefaultGState, jlong writer, jlong reader) {
  Call<QOX_ElementWriterSetDefaultGState>(env, writer, reader);
}
NATIVE(void, pdf_ElementWriter_WriteBuffer, jlong writer, jbyteArray data) {
  Call<QOX_ElementWriterWriteBuffer>(env, writer, data);
}
NATIVE(void, pdf_ElementWriter_WriteString, jlong writer, jstring text) {
  Call<QOX_ElementWriterWriteString>(env, writer, text);
}
NATIVE(void, pdf_ElementWriter_Flush, jlong writer) { Call<QOX_ElementWriterFlush>(env, writer); }
