/*
 * Gives Java the operations that filters have in common: chaining, moving within the data,
 * flushing and writing to a file. Java holds a filter as a jlong and passes it first; Attach,
 * Release and the getters join, part and walk the chain by such handles.
 */
#include "com_kavello_filters_Filter.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(void, filters_Filter_Destroy, jlong filter) { Call<QOX_FilterDestroy>(env, filter); }
NATIVE(void, filters_Filter_AttachFilter, jlong filter, jlong attached) {
  Call<QOX_FilterAttachFilter>(env, filter, attached);
}
// Returns a handle like GetAttachedFilter does, but the filter is also taken off the chain.
NATIVE(jlong, filters_Filter_ReleaseAttachedFilter, jlong filter) {
  return Call<QOX_FilterReleaseAttachedFilter>(env, filter);
}
NATIVE(jlong, filters_Filter_GetAttachedFilter, jlong filter) { return Call<QOX_FilterGetAttachedFilter>(env, filter); }
NATIVE(jlong, filters_Filter_GetSourceFilter, jlong filter) { return Call<QOX_FilterGetSourceFilter>(env, filter); }
NATIVE(jstring, filters_Filter_GetName, jlong filter) { return Call<QOX_FilterGetName>(env, filter); }
NATIVE(jstring, filters_Filter_GetDecodeName, jlong filter) { return Call<QOX_FilterGetDecodeName>(env, filter); }
NATIVE(jlong, filters_Filter_Size, jlong filter) { return Call<QOX_FilterSize>(env, filter); }
NATIVE(void, filters_Filter_SetStreamLength, jlong filter, jlong length) {
  Call<QOX_FilterSetStreamLength>(env, filter, length);
}
NATIVE(void, filters_Filter_Flush, jlong filter) { Call<QOX_FilterFlush>(env, filter); }
NATIVE(void, filters_Filter_FlushAll, jlong filter) { Call<QOX_FilterFlushAll>(env, filter); }
NATIVE(jboolean, filters_Filter_IsInputFilter, jlong filter) { return Call<QOX_FilterIsInputFilter>(env, filter); }
NATIVE(jboolean, filters_Filter_CanSeek, jlong filter) { return Call<QOX_FilterCanSeek>(env, filter); }
// The offset is a Java int, at most 2147483647 for one call, while Tell and the stream length are
// longs.
NATIVE(void, filters_Filter_Seek, jlong filter, jint offset, jint origin) {
  Call<QOX_FilterSeek>(env, filter, offset, origin);
}
NATIVE(jlong, filters_Filter_Tell, jlong filter) { return Call<QOX_FilterTell>(env, filter); }
// The new filter is a second reader over the same data with a handle of its own, so this filter's
// position is left as it is.
NATIVE(jlong, filters_Filter_CreateInputIterator, jlong filter) {
  return Call<QOX_FilterCreateInputIterator>(env, filter);
}
NATIVE(jstring, filters_Filter_GetFilePath, jlong filter) { return Call<QOX_FilterGetFilePath>(env, filter); }
// With append the data go after what the file already holds; otherwise they replace it.
NATIVE(void, filters_Filter_WriteToFile, jlong filter, jstring path, jboolean append) {
  Call<QOX_FilterWriteToFile>(env, filter, path, append);
}
