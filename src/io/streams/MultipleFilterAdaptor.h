// Several filters, the segments, as one seekable stream. The last one may be an output filter, the sink: what is
// written then makes the stream longer, or overwrites what was written before.
#pragma once

#include <vector>

#include "io/streams/Filter.h"

namespace qox::Filters {

class MultipleFilterAdaptor : public Filter {
public:
  explicit MultipleFilterAdaptor(std::unique_ptr<Filter> first);
  // An adaptor stays as it is; nothing becomes an empty segment.
  static std::unique_ptr<Filter> MakeAdaptor(std::unique_ptr<Filter> filter);

  void InsertFilter(size_t index, std::unique_ptr<Filter> filter);
  void PushBackFilter(std::unique_ptr<Filter> filter) { InsertFilter(m_filters.size(), std::move(filter)); }
  void PushBackSinkFilter(std::unique_ptr<Filter> filt);
  std::unique_ptr<Filter> PopBackFilter();  // nothing when it is the only one
  void RemoveFilter(size_t index);

  size_t NumFilters() const noexcept { return m_filters.size(); }
  Filter& Front() noexcept { return *m_filters.front(); }
  Filter& Back() noexcept { return *m_filters.back(); }
  // Where each segment starts, and the total length at the end.
  const std::vector<size_t>& Offsets() const noexcept { return m_offsets; }
  size_t GetSegmentLength(size_t index) const;
  void SetSegmentLength(size_t index, size_t length);  // at most as long as its data

  const char* GetName() const override { return "MultipleFilterAdaptor"; }
  unsigned char* Begin() override;
  size_t Size() override;
  void Consume(size_t n) override;
  size_t Count() const override;
  size_t SetCount(size_t n) override;
  void SetStreamLength(size_t n) override { m_stream_length = n; }
  void Flush() override { m_filters[m_current]->Flush(); }
  bool IsInputFilter() const override { return m_filters.back()->IsInputFilter(); }
  bool CanSeek() const override { return true; }
  void Seek(ptrdiff_t offset, ReferencePos origin) override;
  ptrdiff_t Tell() override { return m_offsets[m_current] + m_filters[m_current]->Tell(); }
  std::unique_ptr<Filter> CreateInputIterator() override;
  const UString& GetFilePath() const override { return m_filters.front()->GetFilePath(); }
  size_t Truncate(size_t new_size) override;
  size_t GetTotalSize() override { return m_offsets.back(); }

protected:
  size_t Process() override;  // what the current segment offers

private:
  MultipleFilterAdaptor() = default;
  void ShiftOffsets(size_t from, ptrdiff_t distance);

  std::vector<std::unique_ptr<Filter>> m_filters;
  std::vector<size_t> m_offsets{0};
  size_t m_current = 0;
  size_t m_stream_length = SIZE_MAX;  // bytes that may still be read
  ptrdiff_t m_count_adjustment = 0;
};

}  // namespace qox::Filters
