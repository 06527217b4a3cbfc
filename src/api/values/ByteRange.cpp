/*
 * Gives C callers the start, end and size of a byte range, which stores only its offset and size.
 */
#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "lumosa/QOX_ByteRange.h"

using namespace qox::api;

QOX_Exception QOX_ByteRangeGetStartOffset(const QOX_ByteRange* range, uint64_t* result) {
  return Guard([&] { *result = Unwrap<const QOX_ByteRange>(range).m_offset; });
}
QOX_Exception QOX_ByteRangeGetEndOffset(const QOX_ByteRange* range, uint64_t* result) {
  return Guard([&] {
    // The end is exclusive: offset 100 and size 20 give 120, while the last byte is at 119.
    const auto& [offset, size] = Unwrap<const QOX_ByteRange>(range);
    *result = offset + size;
  });
}
QOX_Exception QOX_ByteRangeGetSize(const QOX_ByteRange* range, uint64_t* result) {
  return Guard([&] { *result = Unwrap<const QOX_ByteRange>(range).m_size; });
}
