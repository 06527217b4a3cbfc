/*
 * Carries a Java filter writer's calls to the C functions that do the work, with the writer
 * travelling as a jlong handle. Either form of creation returns the handle that the other methods
 * take as their first argument, and Destroy ends it, so no call may use that handle afterwards.
 * Each body names its C function as a template argument of Call and passes the Java values on in
 * the order of that function.
 */
#include "com_kavello_filters_FilterWriter.h"
#include "jni/frame/Call.h"

using namespace qox::java;

// The two underscores at the end are JNI's name for the overload without parameters. The zero is
// written as a jlong so that it has the type of the filter handle that the other overload passes.
NATIVE(jlong, filters_FilterWriter_FilterWriterCreate__) { return Call<QOX_FilterWriterCreate>(env, jlong{0}); }
NATIVE(jlong, filters_FilterWriter_FilterWriterCreate__J, jlong filter) {
  return Call<QOX_FilterWriterCreate>(env, filter);
}
NATIVE(void, filters_FilterWriter_Destroy, jlong writer) { Call<QOX_FilterWriterDestroy>(env, writer); }
NATIVE(void, filters_FilterWriter_AttachFilter, jlong writer, jlong filter) {
  Call<QOX_FilterWriterAttachFilter>(env, writer, filter);
}
NATIVE(void, filters_FilterWriter_Seek, jlong writer, jint offset, jint origin) {
  Call<QOX_FilterWriterSeek>(env, writer, offset, origin);
}
NATIVE(jlong, filters_FilterWriter_Tell, jlong writer) { return Call<QOX_FilterWriterTell>(env, writer); }
NATIVE(jlong, filters_FilterWriter_Count, jlong writer) { return Call<QOX_FilterWriterCount>(env, writer); }
NATIVE(void, filters_FilterWriter_Flush, jlong writer) { Call<QOX_FilterWriterFlush>(env, writer); }
NATIVE(void, filters_FilterWriter_FlushAll, jlong writer) { Call<QOX_FilterWriterFlushAll>(env, writer); }
// Java bytes are signed, so 200 arrives here as -56, which has the same eight bits.
NATIVE(void, filters_FilterWriter_WriteUChar, jlong writer, jbyte byte_value) {
  Call<QOX_FilterWriterWriteUChar>(env, writer, byte_value);
}
NATIVE(void, filters_FilterWriter_WriteInt, jlong writer, jint number) {
  Call<QOX_FilterWriterWriteInt32>(env, writer, number);
}
NATIVE(void, filters_FilterWriter_WriteString, jlong writer, jstring text) {
  Call<QOX_FilterWriterWriteString>(env, writer, text);
}
NATIVE(void, filters_FilterWriter_WriteLine, jlong writer, jstring text) {
  // A line ends with a carriage return alone, number 13, and Java has no parameter to choose
  // another ending.
  constexpr jint kEndOfLine = '\r';
  Call<QOX_FilterWriterWriteLine>(env, writer, text, kEndOfLine);
}
NATIVE(void, filters_FilterWriter_WriteFilter, jlong writer, jlong reader) {
  Call<QOX_FilterWriterWriteFilter>(env, writer, reader);
}
NATIVE(jlong, filters_FilterWriter_WriteBuffer, jlong writer, jbyteArray buffer) {
  return Call<QOX_FilterWriterWriteBuffer>(env, writer, buffer);
}
