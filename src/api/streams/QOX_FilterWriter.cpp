#include "lumosa/QOX_FilterWriter.h"

#include "api/frame/Filters.h"
#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "io/streams/FilterRW.h"

using namespace qox;
using namespace qox::api;
using namespace qox::Filters;

namespace {

FilterWriter& Of(QOX_FilterWriter handle) { return Unwrap<FilterWriter>(handle); }

// The writer, for calls that need its filter
FilterWriter& Attached(QOX_FilterWriter handle) {
  QOX_REQUIRE(Of(handle).GetAttachedFilter(), "The writer has no filter");
  return Of(handle);
}

FilterWriter WriterOf(QOX_Filter filter) { return filter ? FilterWriter(Unwrap<Filter>(filter)) : FilterWriter(); }

}  // namespace

QOX_Exception QOX_FilterWriterCreate(QOX_Filter filter, QOX_FilterWriter* result) {
  return Guard([&] { *result = reinterpret_cast<QOX_FilterWriter>(new FilterWriter(WriterOf(filter))); });
}
QOX_Exception QOX_FilterWriterDestroy(QOX_FilterWriter writer) {
  return Guard([&] { delete reinterpret_cast<FilterWriter*>(writer); });
}
QOX_Exception QOX_FilterWriterAttachFilter(QOX_FilterWriter writer, QOX_Filter filter) {
  return Guard([&] { Of(writer) = WriterOf(filter); });
}
QOX_Exception QOX_FilterWriterGetAttachedFilter(QOX_FilterWriter writer, QOX_Filter* result) {
  return Guard([&] { *result = Lend(Of(writer).GetAttachedFilter()); });
}

QOX_Exception QOX_FilterWriterSeek(QOX_FilterWriter writer, int64_t offset, int32_t origin) {
  return Guard([&] { Attached(writer).Seek(offset, ToOrigin(origin)); });
}
QOX_Exception QOX_FilterWriterTell(QOX_FilterWriter writer, int64_t* result) {
  return Guard([&] { *result = Attached(writer).Tell(); });
}
QOX_Exception QOX_FilterWriterCount(QOX_FilterWriter writer, uint64_t* result) {
  return Guard([&] { *result = Attached(writer).Count(); });
}
QOX_Exception QOX_FilterWriterFlush(QOX_FilterWriter writer) {
  return Guard([&] { Attached(writer).Flush(); });
}
QOX_Exception QOX_FilterWriterFlushAll(QOX_FilterWriter writer) {
  return Guard([&] { Attached(writer).FlushAll(); });
}

QOX_Exception QOX_FilterWriterWriteUChar(QOX_FilterWriter writer, uint8_t byte) {
  return Guard([&] { WriteInto(writer, [&](FilterWriter& to) { to.WriteUChar(byte); }); });
}
QOX_Exception QOX_FilterWriterWriteInt16(QOX_FilterWriter writer, int16_t number) {
  return Guard([&] { WriteInto(writer, [&](FilterWriter& to) { to.WriteInt16(number); }); });
}
QOX_Exception QOX_FilterWriterWriteUInt16(QOX_FilterWriter writer, uint16_t number) {
  return Guard([&] { WriteInto(writer, [&](FilterWriter& to) { to.WriteUInt16(number); }); });
}
QOX_Exception QOX_FilterWriterWriteInt32(QOX_FilterWriter writer, int32_t number) {
  return Guard([&] { WriteInto(writer, [&](FilterWriter& to) { to.WriteInt32(number); }); });
}
QOX_Exception QOX_FilterWriterWriteUInt32(QOX_FilterWriter writer, uint32_t number) {
  return Guard([&] { WriteInto(writer, [&](FilterWriter& to) { to.WriteUInt32(number); }); });
}
QOX_Exception QOX_FilterWriterWriteInt64(QOX_FilterWriter writer, int64_t number) {
  return Guard([&] { WriteInto(writer, [&](FilterWriter& to) { to.WriteInt64(number); }); });
}
QOX_Exception QOX_FilterWriterWriteUInt64(QOX_FilterWriter writer, uint64_t number) {
  return Guard([&] { WriteInto(writer, [&](FilterWriter& to) { to.WriteUInt64(number); }); });
}

QOX_Exception QOX_FilterWriterWriteString(QOX_FilterWriter writer, const char* text) {
  return Guard([&] { WriteInto(writer, [&](FilterWriter& to) { to.WriteString(text); }); });
}
QOX_Exception QOX_FilterWriterWriteLine(QOX_FilterWriter writer, const char* text, uint8_t end_of_line) {
  return Guard(
      [&] { WriteInto(writer, [&](FilterWriter& to) { to.WriteLine(text, static_cast<char>(end_of_line)); }); });
}
QOX_Exception QOX_FilterWriterWriteFilter(QOX_FilterWriter writer, QOX_FilterReader reader) {
  return Guard([&] { WriteInto(writer, [&](FilterWriter& to) { to.WriteFilter(Unwrap<FilterReader>(reader)); }); });
}
QOX_Exception QOX_FilterWriterWriteBuffer(QOX_FilterWriter writer, const void* buffer, uint64_t count,
                                          uint64_t* result) {
  return Guard([&] {
    const auto bytes = Values(static_cast<const unsigned char*>(buffer), count);
    WriteInto(writer, [&](FilterWriter& to) { *result = to.WriteBuffer(bytes.data(), count); });
  });
}
