#include "lumosa/QOX_Filter.h"

#include <source_location>

#include "api/frame/Filters.h"
#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "api/frame/SameValues.h"
#include "io/codecs/Codecs.h"
#include "io/streams/CWrapFilterBase.h"
#include "io/streams/MappedFile.h"
#include "io/streams/MemoryFilter.h"
#include "io/streams/StdFile.h"

using namespace qox;
using namespace qox::api;
using namespace qox::Filters;

static_assert(SameValues({QOX_FILTER_BEGIN, QOX_FILTER_CURRENT, QOX_FILTER_END},
                         {Filter::e_begin, Filter::e_cur, Filter::e_end}));
static_assert(SameValues({QOX_FILTER_READ, QOX_FILTER_WRITE, QOX_FILTER_APPEND},
                         {CWrapFilterBase::e_read_mode, CWrapFilterBase::e_write_mode,
                          CWrapFilterBase::e_append_mode}));

namespace {

Filter& Of(QOX_Filter handle) { return Unwrap<Filter>(handle); }

// The filter as one of its kinds. Callers know the failure by these texts.
template <class Kind>
Kind& As(QOX_Filter handle, const char* condition, const char* message,
         std::source_location where = std::source_location::current()) {
  Kind* filter = dynamic_cast<Kind*>(&Of(handle));
  if (!filter) Common::Throw(condition, where.line(), where.file_name(), where.function_name(), "%s", message);
  return *filter;
}

CWrapFilterBase::Mode ToMode(uint32_t mode) {
  return mode <= CWrapFilterBase::e_append_mode ? static_cast<CWrapFilterBase::Mode>(mode)
                                                : CWrapFilterBase::e_write_mode;
}

}  // namespace

QOX_Exception QOX_FilterCreateASCII85Encode(QOX_Filter sink, uint32_t line_width, uint64_t buffer_size,
                                            QOX_Filter* result) {
  return Guard([&] {
    std::unique_ptr<Filter> taken = Take<Filter>(sink);
    *result = NewHandle(std::make_unique<ASCII85Encode>(std::move(taken), line_width, buffer_size));
  });
}
QOX_Exception QOX_FilterCreateFlateEncode(QOX_Filter sink, int32_t level, uint64_t buffer_size, QOX_Filter* result) {
  return Guard([&] {
    std::unique_ptr<Filter> taken = Take<Filter>(sink);
    *result = NewHandle(std::make_unique<FlateEncode>(std::move(taken), level, buffer_size));
  });
}
QOX_Exception QOX_FilterCreateMappedFileFromUString(QOX_UString path, QOX_Filter* result) {
  return Guard([&] { *result = NewHandle(std::make_unique<MappedFile>(Text(path))); });
}
QOX_Exception QOX_FilterCreateMemoryFilter(uint64_t buffer_size, bool is_input, QOX_Filter* result) {
  return Guard([&] { *result = NewHandle(std::make_unique<MemoryFilter>(buffer_size, is_input)); });
}

QOX_Exception QOX_FilterCreateCustomWithStruct(uint32_t mode, void* stream, const QOX_FilterCallbacks* callbacks,
                                               QOX_Filter* result) {
  return Guard([&] {
    const QOX_FilterCallbacks& c = Unwrap<const QOX_FilterCallbacks>(callbacks);
    const bool is_input = ToMode(mode) == CWrapFilterBase::e_read_mode;
    QOX_REQUIRE(
        is_input ? c.read != nullptr : c.write != nullptr,
        is_input ? "An input stream needs a callback that reads" : "An output stream needs a callback that writes");
    QOX_REQUIRE(!c.seek || c.tell, "A stream that can be positioned needs a callback that tells where it stands");
    // An iterator's handle is the filter itself.
    const auto create_input_iterator = reinterpret_cast<void* (*)(void*)>(c.create_input_iterator);
    const FilterCallbacks table{c.seek, c.tell, c.truncate, c.flush, c.read, c.write, create_input_iterator, c.destroy};
    *result = NewHandle(std::make_unique<CWrapFilterBase>(ToMode(mode), stream, table));
  });
}
QOX_Exception QOX_FilterCreateCustom(uint32_t mode, void* stream, QOX_FilterSeekProc seek, QOX_FilterTellProc tell,
                                     QOX_FilterFlushProc flush, QOX_FilterReadProc read, QOX_FilterWriteProc write,
                                     QOX_FilterCreateInputIteratorProc create_input_iterator,
                                     QOX_FilterDestroyProc destroy, QOX_Filter* result) {
  const QOX_FilterTruncateProc truncate = [](void*, int64_t) { return int64_t{0}; };
  const QOX_FilterCallbacks callbacks{seek, tell, truncate, flush, read, write, create_input_iterator, destroy};
  return QOX_FilterCreateCustomWithStruct(mode, stream, &callbacks, result);
}

QOX_Exception QOX_FilterDestroy(QOX_Filter filter) {
  return Guard([&] { Take<Filter>(filter); });
}

QOX_Exception QOX_FilterAttachFilter(QOX_Filter filter, QOX_Filter attached) {
  return Guard([&] {
    std::unique_ptr<Filter> taken = Take<Filter>(attached);
    Of(filter).AttachFilter(std::move(taken));
  });
}
QOX_Exception QOX_FilterReleaseAttachedFilter(QOX_Filter filter, QOX_Filter* result) {
  return Guard([&] { *result = NewHandle(Of(filter).ReleaseAttachedFilter()); });
}
QOX_Exception QOX_FilterGetAttachedFilter(QOX_Filter filter, QOX_Filter* result) {
  return Guard([&] { *result = Lend(Of(filter).GetAttachedFilter()); });
}
QOX_Exception QOX_FilterGetSourceFilter(QOX_Filter filter, QOX_Filter* result) {
  return Guard([&] { *result = Lend(Of(filter).GetSourceFilter()); });
}
QOX_Exception QOX_FilterGetName(QOX_Filter filter, const char** result) {
  return Guard([&] { *result = Of(filter).GetName(); });
}
QOX_Exception QOX_FilterGetDecodeName(QOX_Filter filter, const char** result) {
  return Guard([&] { *result = Of(filter).GetDecodeName(); });
}

QOX_Exception QOX_FilterBegin(QOX_Filter filter, uint8_t** result) {
  return Guard([&] { *result = Of(filter).Begin(); });
}
QOX_Exception QOX_FilterSize(QOX_Filter filter, uint64_t* result) {
  return Guard([&] { *result = Of(filter).Size(); });
}
QOX_Exception QOX_FilterConsume(QOX_Filter filter, uint64_t count) {
  return Guard([&] { Of(filter).Consume(count); });
}
QOX_Exception QOX_FilterCount(QOX_Filter filter, uint64_t* result) {
  return Guard([&] { *result = Of(filter).Count(); });
}
QOX_Exception QOX_FilterSetCount(QOX_Filter filter, uint64_t new_count, uint64_t* result) {
  return Guard([&] { *result = Of(filter).SetCount(new_count); });
}
QOX_Exception QOX_FilterSetStreamLength(QOX_Filter filter, uint64_t length) {
  return Guard([&] { Of(filter).SetStreamLength(length); });
}
QOX_Exception QOX_FilterFlush(QOX_Filter filter) {
  return Guard([&] { Of(filter).Flush(); });
}
QOX_Exception QOX_FilterFlushAll(QOX_Filter filter) {
  return Guard([&] { Of(filter).FlushAll(); });
}

QOX_Exception QOX_FilterIsInputFilter(QOX_Filter filter, bool* result) {
  return Guard([&] { *result = Of(filter).IsInputFilter(); });
}
QOX_Exception QOX_FilterCanSeek(QOX_Filter filter, bool* result) {
  return Guard([&] { *result = Of(filter).CanSeek(); });
}
QOX_Exception QOX_FilterSeek(QOX_Filter filter, int64_t offset, int32_t origin) {
  return Guard([&] { Of(filter).Seek(offset, ToOrigin(origin)); });
}
QOX_Exception QOX_FilterTell(QOX_Filter filter, int64_t* result) {
  return Guard([&] { *result = Of(filter).Tell(); });
}
QOX_Exception QOX_FilterTruncate(QOX_Filter filter, int64_t new_size, int64_t* result) {
  return Guard([&] { *result = static_cast<int64_t>(Of(filter).Truncate(new_size)); });
}
QOX_Exception QOX_FilterCreateInputIterator(QOX_Filter filter, QOX_Filter* result) {
  return Guard([&] { *result = NewHandle(Of(filter).CreateInputIterator()); });
}
QOX_Exception QOX_FilterGetFilePath(QOX_Filter filter, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(UString(Of(filter).GetFilePath())); });
}

QOX_Exception QOX_FilterMappedFileCompare(QOX_Filter first, QOX_Filter second, bool* result) {
  return Guard([&] {
    const auto& a = As<MappedFile>(first, "temp1!=0", "The first filter is not a MappedFile");
    const auto& b = As<MappedFile>(second, "temp2!=0", "The second filter is not a MappedFile");
    *result = PathCompare(a.GetFilePath(), b.GetFilePath());
  });
}
QOX_Exception QOX_FilterMappedFileFileSize(QOX_Filter filter, uint64_t* result) {
  return Guard([&] { *result = As<MappedFile>(filter, "temp!=0", "This filter is not a MappedFile").FileSize(); });
}
QOX_Exception QOX_FilterMemoryFilterGetBuffer(QOX_Filter filter, uint8_t** result) {
  return Guard([&] { *result = As<MemoryFilter>(filter, "temp!=0", "This filter is not a MemoryFilter").GetBuffer(); });
}
QOX_Exception QOX_FilterMemoryFilterSetAsInputFilter(QOX_Filter filter) {
  return Guard([&] { As<MemoryFilter>(filter, "temp!=0", "This filter is not a MemoryFilter").SetAsInputFilter(); });
}
QOX_Exception QOX_FilterMemoryFilterReset(QOX_Filter filter) {
  return Guard([&] { As<MemoryFilter>(filter, "temp != 0", "This filter is not a MemoryFilter").Reset(); });
}

QOX_Exception QOX_FilterWriteToFile(QOX_Filter filter, QOX_UString path, bool append) {
  return Guard([&] { Of(filter).WriteToFile(Text(path), append); });
}
QOX_Exception QOX_PathCompare(QOX_UString first, QOX_UString second, bool* result) {
  return Guard([&] { *result = PathCompare(Text(first), Text(second)); });
}
