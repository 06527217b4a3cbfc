#include "lumosa/QOX_FilterReader.h"

#include "api/frame/Filters.h"
#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "io/streams/FilterRW.h"

using namespace qox;
using namespace qox::api;
using namespace qox::Filters;

namespace {

FilterReader& Of(QOX_FilterReader handle) { return Unwrap<FilterReader>(handle); }

// The reader, for calls that need its filter
FilterReader& Attached(QOX_FilterReader handle) {
  QOX_REQUIRE(Of(handle).GetAttachedFilter(), "The reader has no filter");
  return Of(handle);
}

FilterReader ReaderOf(QOX_Filter filter) { return filter ? FilterReader(Unwrap<Filter>(filter)) : FilterReader(); }

}  // namespace

QOX_Exception QOX_FilterReaderCreate(QOX_Filter filter, QOX_FilterReader* result) {
  return Guard([&] { *result = reinterpret_cast<QOX_FilterReader>(new FilterReader(ReaderOf(filter))); });
}
QOX_Exception QOX_FilterReaderDestroy(QOX_FilterReader reader) {
  return Guard([&] { delete reinterpret_cast<FilterReader*>(reader); });
}
QOX_Exception QOX_FilterReaderAttachFilter(QOX_FilterReader reader, QOX_Filter filter) {
  return Guard([&] { Of(reader) = ReaderOf(filter); });
}
QOX_Exception QOX_FilterReaderGetAttachedFilter(QOX_FilterReader reader, QOX_Filter* result) {
  return Guard([&] { *result = Lend(Of(reader).GetAttachedFilter()); });
}

QOX_Exception QOX_FilterReaderSeek(QOX_FilterReader reader, int64_t offset, int32_t origin) {
  return Guard([&] { Attached(reader).Seek(offset, ToOrigin(origin)); });
}
QOX_Exception QOX_FilterReaderTell(QOX_FilterReader reader, int64_t* result) {
  return Guard([&] { *result = Attached(reader).Tell(); });
}
QOX_Exception QOX_FilterReaderCount(QOX_FilterReader reader, uint64_t* result) {
  return Guard([&] { *result = Attached(reader).Count(); });
}
QOX_Exception QOX_FilterReaderFlush(QOX_FilterReader reader) {
  return Guard([&] { Attached(reader).Flush(); });
}
QOX_Exception QOX_FilterReaderFlushAll(QOX_FilterReader reader) {
  return Guard([&] { Attached(reader).FlushAll(); });
}

QOX_Exception QOX_FilterReaderGet(QOX_FilterReader reader, int32_t* result) {
  return Guard([&] { *result = Of(reader).Get(); });
}
QOX_Exception QOX_FilterReaderPeek(QOX_FilterReader reader, int32_t* result) {
  return Guard([&] { *result = Of(reader).Peek(); });
}
QOX_Exception QOX_FilterReaderRead(QOX_FilterReader reader, void* buffer, uint64_t count, uint64_t* result) {
  return Guard([&] { *result = Of(reader).Read(Values(static_cast<unsigned char*>(buffer), count).data(), count); });
}
