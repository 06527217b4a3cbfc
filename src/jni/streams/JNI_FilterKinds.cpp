// Single kinds of filters for Java
#include "com_kavello_filters_ASCII85Encode.h"
#include "com_kavello_filters_FlateEncode.h"
#include "com_kavello_filters_MappedFile.h"
#include "com_kavello_filters_MemoryFilter.h"
#include "jni/frame/Call.h"

using namespace qox::java;

// The encoder writes into the sink, another filter's handle, so the sink has to exist first.
NATIVE(jlong, filters_ASCII85Encode_ASCII85EncodeCreate, jlong sink, jint line_width, jlong buffer_size) {
  return Call<QOX_FilterCreateASCII85Encode>(env, sink, line_width, buffer_size);
}
// Takes a compression level where the ASCII85 encoder takes a line width; both are ints in the
// same place.
NATIVE(jlong, filters_FlateEncode_Create, jlong sink, jint level, jlong buffer_size) {
  return Call<QOX_FilterCreateFlateEncode>(env, sink, level, buffer_size);
}

// The path goes to the C function for Unicode strings, so names outside ASCII can be opened.
NATIVE(jlong, filters_MappedFile_MappedFileCreate, jstring path) {
  return Call<QOX_FilterCreateMappedFileFromUString>(env, path);
}
NATIVE(jlong, filters_MappedFile_FileSize, jlong file) { return Call<QOX_FilterMappedFileFileSize>(env, file); }

NATIVE(jlong, filters_MemoryFilter_MemoryFilterCreate, jlong buffer_size, jboolean is_input) {
  return Call<QOX_FilterCreateMemoryFilter>(env, buffer_size, is_input);
}
// The library gives the address and the size by separate calls, and both must succeed before the
// array is made. Java gets a copy, so later writes to the filter do not show in it.
NATIVE(jbyteArray, filters_MemoryFilter_GetBuffer, jlong handle) {
  return Enter(env, [&] {
    const auto filter = reinterpret_cast<QOX_Filter>(handle);
    uint8_t* data = nullptr;
    uint64_t size = 0;
    Check([&] { return QOX_FilterMemoryFilterGetBuffer(filter, &data); });
    Check([&] { return QOX_FilterCount(filter, &size); });
    return NewArray(env, std::span(data, size));
  });
}
NATIVE(void, filters_MemoryFilter_SetAsInputFilter, jlong filter) {
  Call<QOX_FilterMemoryFilterSetAsInputFilter>(env, filter);
}
