/*
 * Lets Java read the data of a filter through a reader, byte by byte or in blocks. Java creates
 * the reader, with a filter or without one and AttachFilter later, and keeps its handle until
 * Destroy.
 */
#include "com_kavello_filters_FilterReader.h"
#include "jni/frame/Call.h"

using namespace qox::java;

// No filter yet: a typed 0 stands for the null handle. The two underscores at the end of the name
// mark the overload without parameters.
NATIVE(jlong, filters_FilterReader_FilterReaderCreate__) { return Call<QOX_FilterReaderCreate>(env, jlong{0}); }
NATIVE(jlong, filters_FilterReader_FilterReaderCreate__J, jlong filter) {
  return Call<QOX_FilterReaderCreate>(env, filter);
}
NATIVE(void, filters_FilterReader_Destroy, jlong reader) { Call<QOX_FilterReaderDestroy>(env, reader); }
NATIVE(void, filters_FilterReader_AttachFilter, jlong reader, jlong filter) {
  Call<QOX_FilterReaderAttachFilter>(env, reader, filter);
}
NATIVE(void, filters_FilterReader_Seek, jlong reader, jint offset, jint origin) {
  Call<QOX_FilterReaderSeek>(env, reader, offset, origin);
}
NATIVE(jlong, filters_FilterReader_Tell, jlong reader) { return Call<QOX_FilterReaderTell>(env, reader); }
NATIVE(jlong, filters_FilterReader_Count, jlong reader) { return Call<QOX_FilterReaderCount>(env, reader); }
NATIVE(void, filters_FilterReader_Flush, jlong reader) { Call<QOX_FilterReaderFlush>(env, reader); }
NATIVE(void, filters_FilterReader_FlushAll, jlong reader) { Call<QOX_FilterReaderFlushAll>(env, reader); }
NATIVE(jint, filters_FilterReader_Get, jlong reader) { return Call<QOX_FilterReaderGet>(env, reader); }
NATIVE(jint, filters_FilterReader_Peek, jlong reader) { return Call<QOX_FilterReaderPeek>(env, reader); }
// Fills the array as far as the data go and returns the number of bytes, 0 at the end of the data.
// An array of 5000 bytes takes reads of 2048, 2048 and 904.
NATIVE(jlong, filters_FilterReader_Read, jlong reader, jbyteArray buffer) {
  return Enter(env, [&] {
    if (!buffer) throw NothingToDo();
    constexpr jsize kBlock = 2048;
    // The library reads into native memory and not into the Java array, because a custom filter
    // may call Java during the read, which a pinned array could forbid.
    jbyte block[kBlock];
    const jsize size = env->GetArrayLength(buffer);
    jsize done = 0;
    while (done < size) {
      uint64_t count = 0;
      Check([&] {
        return QOX_FilterReaderRead(reinterpret_cast<QOX_FilterReader>(reader), block, std::min(kBlock, size - done),
                                    &count);
      });
      // A short read is not the end: the loop asks again for the rest, and stops when no byte
      // comes.
      if (!count) break;
      env->SetByteArrayRegion(buffer, done, static_cast<jsize>(count), block);
      done += static_cast<jsize>(count);
    }
    return jlong{done};
  });
}
