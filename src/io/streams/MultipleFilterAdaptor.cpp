/*
 * Joins filters end to end. Segment i covers the positions from m_offsets[i] to m_offsets[i + 1],
 * so m_offsets has one entry more than m_filters and ends with the total length. Size and Begin
 * step on to the next input segment when the current one has no more to give; Consume passes the
 * count on to the current filter and lengthens the total when that is the sink. Whatever adds,
 * removes or resizes a segment has to shift the later offsets and keep m_current valid.
 */
#include "io/streams/MultipleFilterAdaptor.h"

#include <algorithm>
#include <string_view>

#include "base/core/Exception.h"
#include "io/streams/ExtBufInputFilter.h"

namespace qox::Filters {

MultipleFilterAdaptor::MultipleFilterAdaptor(std::unique_ptr<Filter> first) { InsertFilter(0, std::move(first)); }

std::unique_ptr<Filter> MultipleFilterAdaptor::MakeAdaptor(std::unique_ptr<Filter> filter) {
  if (!filter) filter = std::make_unique<ExtBufInputFilter>(nullptr, 0);
  if (std::string_view(filter->GetName()) == "MultipleFilterAdaptor") return filter;
  return std::make_unique<MultipleFilterAdaptor>(std::move(filter));
}

void MultipleFilterAdaptor::ShiftOffsets(size_t from, ptrdiff_t distance) {
  for (size_t i = from; i < m_offsets.size(); ++i) m_offsets[i] += distance;
}

void MultipleFilterAdaptor::InsertFilter(size_t index, std::unique_ptr<Filter> filter) {
  QOX_REQUIRE(index <= m_filters.size(), "index out of range");
  const size_t length = GetFilterSizeIfSeekable(*filter);
  filter->Seek(0, e_begin);
  m_filters.insert(m_filters.begin() + index, std::move(filter));
  // Inserting length 5 at index 1 of {0, 10, 30} gives {0, 10, 10, 30}, and after the shift {0,
  // 10, 15, 35}.
  m_offsets.insert(m_offsets.begin() + index, m_offsets[index]);
  ShiftOffsets(index + 1, length);
  if (index == 0) {
    Seek(0, e_begin);
  } else if (index <= m_current) {
    ++m_current;
  }
}

// A file that is continued already holds the segment's first bytes.
void MultipleFilterAdaptor::PushBackSinkFilter(std::unique_ptr<Filter> filt) {
  QOX_REQUIRE(filt.get(), "Expected an output filter");
  // The sink is not moved to its start, unlike an inserted filter, so writing continues where it
  // stands. Without seeking its length is unknown and counts as 0.
  const size_t length = filt->CanSeek() ? filt->Tell() : 0;
  m_filters.push_back(std::move(filt));
  m_offsets.push_back(m_offsets.back() + length);
  m_stream_length = SIZE_MAX;
  m_current = m_filters.size() - 1;
}

std::unique_ptr<Filter> MultipleFilterAdaptor::PopBackFilter() {
  if (m_filters.size() == 1) return nullptr;
  std::unique_ptr<Filter> last = std::move(m_filters.back());
  m_filters.pop_back();
  // Drops the old total; the start of the removed segment becomes the new one.
  m_offsets.pop_back();
  if (m_current == m_filters.size()) Seek(0, e_end);
  return last;
}

void MultipleFilterAdaptor::RemoveFilter(size_t index) {
  const ptrdiff_t position = Tell();
  const size_t length = GetSegmentLength(index);
  m_filters.erase(m_filters.begin() + index);
  // Removing index 1 from {0, 10, 30, 60} leaves {0, 30, 60}, and after the shift by -20 {0, 10,
  // 40}. The old position keeps its number, so it may now mean other bytes; 50 would become 40.
  m_offsets.erase(m_offsets.begin() + index);
  ShiftOffsets(index, -static_cast<ptrdiff_t>(length));
  Seek(std::min<ptrdiff_t>(position, m_offsets.back()), e_begin);
}

size_t MultipleFilterAdaptor::GetSegmentLength(size_t index) const {
  return index < m_filters.size() ? m_offsets[index + 1] - m_offsets[index] : 0;
}

void MultipleFilterAdaptor::SetSegmentLength(size_t index, size_t length) {
  if (index >= m_filters.size()) return;
  const size_t old = GetSegmentLength(index);
  if (length > old) length = std::min(length, GetFilterSize(*m_filters[index]));
  if (length == old) return;
  // When the segment shrinks from 10 to 4, the unsigned difference wraps and arrives as -6.
  ShiftOffsets(index + 1, length - old);
  if (m_current <= index) Seek(0, e_begin);
}

size_t MultipleFilterAdaptor::Process() {
  Filter& filter = *m_filters[m_current];
  if (!filter.IsInputFilter()) return filter.Size();
  // Signed, since the filter may stand beyond a segment that was shortened. In a segment of 100, a
  // filter at 70 offers at most 30 bytes.
  const ptrdiff_t rest = GetSegmentLength(m_current) - filter.Tell();
  return rest > 0 ? std::min<size_t>(rest, filter.Size()) : 0;
}

size_t MultipleFilterAdaptor::Size() {
  if (m_stream_length == 0) return 0;
  size_t size = Process();
  // Stops before a sink, so that reading doesn't run into room meant for writing.
  while (size == 0 && m_current + 1 < m_filters.size() && m_filters[m_current + 1]->IsInputFilter()) {
    // The filter may have been read before and stand anywhere.
    m_filters[++m_current]->Seek(0, e_begin);
    size = Process();
  }
  return std::min(size, m_stream_length);
}

unsigned char* MultipleFilterAdaptor::Begin() { return Size() ? m_filters[m_current]->Begin() : nullptr; }

void MultipleFilterAdaptor::Consume(size_t n) {
  Filter& filter = *m_filters[m_current];
  filter.Consume(n);
  if (m_stream_length != SIZE_MAX) m_stream_length -= std::min(n, m_stream_length);
  if (filter.IsInputFilter()) return;
  // With a total of 100 and the sink at 60, writing 20 bytes leaves 100 and writing 50 makes it
  // 110. A sink that can't seek only appends.
  const size_t end = filter.CanSeek() ? Tell() : m_offsets.back() + n;
  m_offsets.back() = std::max(m_offsets.back(), end);
}

size_t MultipleFilterAdaptor::Count() const {
  ptrdiff_t count = m_count_adjustment;
  // Adds up what each filter up to the current one has counted, whether or not a seek passed it
  // over.
  for (size_t i = 0; i <= m_current; ++i) count += m_filters[i]->Count();
  return std::max<ptrdiff_t>(count, 0);
}

size_t MultipleFilterAdaptor::SetCount(size_t n) {
  const size_t old = Count();
  m_count_adjustment += n - old;
  return old;
}

// The last segment that starts at or before the target, so that empty ones are passed over.
void MultipleFilterAdaptor::Seek(ptrdiff_t offset, ReferencePos origin) {
  const auto total = static_cast<ptrdiff_t>(m_offsets.back());
  const ptrdiff_t base = origin == e_begin ? 0 : origin == e_cur ? Tell() : total;
  ptrdiff_t from_start;
  QOX_REQUIRE_AS("from_start >= 0 && from_start <= (Int64)m_offsets.back()",
                 !__builtin_add_overflow(base, offset, &from_start) && from_start >= 0 && from_start <= total,
                 "invalid seek");
  const auto starts_end = m_offsets.end() - 1;
  // In {0, 10, 10, 30}, target 10 finds segment 2 and skips the empty segment 1. The total is left
  // out of the search, so target 30 means the end of the last segment.
  m_current = std::upper_bound(m_offsets.begin(), starts_end, static_cast<size_t>(from_start)) - m_offsets.begin() - 1;
  m_filters[m_current]->Seek(from_start - m_offsets[m_current], e_begin);
}

std::unique_ptr<Filter> MultipleFilterAdaptor::CreateInputIterator() {
  std::unique_ptr<MultipleFilterAdaptor> iterator(new MultipleFilterAdaptor);
  for (const auto& filter : m_filters) iterator->m_filters.push_back(filter->CreateInputIterator());
  // Copied and not measured again, so that shortened segments stay short.
  iterator->m_offsets = m_offsets;
  iterator->Seek(0, e_begin);
  iterator->m_stream_length = m_stream_length;
  return iterator;
}

size_t MultipleFilterAdaptor::Truncate(size_t new_size) {
  if (new_size >= m_offsets.back()) return m_offsets.back();
  while (m_filters.size() > 1 && m_offsets[m_filters.size() - 1] >= new_size) RemoveFilter(m_filters.size() - 1);
  // Segments that start at or after new_size are gone by now: cutting {0, 10, 30} to 25 leaves 15
  // bytes in the second, cutting to 10 removes it.
  SetSegmentLength(m_filters.size() - 1, new_size - m_offsets[m_filters.size() - 1]);
  return m_offsets.back();
}

}  // namespace qox::Filters
