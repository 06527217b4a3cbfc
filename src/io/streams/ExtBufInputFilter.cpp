/*
 * Serves windows straight out of memory. The constructor of ExtBufInputFilter makes the whole
 * block the first window, and as its Process returns 0, reading ends when that is used up. The
 * window is the smaller of what is left in the block and the limit in m_stream_length.
 * StridedExtBufFilter has no buffer state and works out its window from row and offset; ask its
 * Size before Begin, since Size is what moves on to the next row.
 */
#include "io/streams/ExtBufInputFilter.h"

#include <algorithm>
#include <cstring>

#include "base/core/Exception.h"

namespace qox::Filters {

ExtBufInputFilter::ExtBufInputFilter(const unsigned char* data, size_t size) noexcept
    : BufFilter({const_cast<unsigned char*>(data), size}, true) {
  // BufFilter starts input with an empty window at the buffer's end, but here the data is already
  // present.
  mp_pos = mp_buf_begin;
  m_avail = size;
}

void ExtBufInputFilter::Consume(size_t n) {
  m_stream_length -= n;
  BufFilter::Consume(n);
}

// The end of an unlimited or limited stream stays where it was.
size_t ExtBufInputFilter::SetCount(size_t new_count) {
  QOX_REQUIRE(new_count < SIZE_MAX, "Count out of range");
  const size_t old = BufFilter::SetCount(new_count);
  // Count plus remaining bytes is the fixed end: with 100 left, an old count of 20 and a new one
  // of 50, the sum is 120 and 70 are left. A sum that wraps, as for an unlimited stream, becomes
  // SIZE_MAX.
  const size_t sum = m_stream_length + old < old ? SIZE_MAX : m_stream_length + old;
  m_stream_length = sum - std::min(sum, new_count);
  return old;
}

void ExtBufInputFilter::SetStreamLength(size_t n) {
  m_stream_length = n;
  m_avail = std::min<size_t>(n, mp_buf_end - mp_pos);
}

void ExtBufInputFilter::Seek(ptrdiff_t offset, ReferencePos origin) {
  const ptrdiff_t size = mp_buf_end - mp_buf_begin;
  const ptrdiff_t base = origin == e_begin ? 0 : origin == e_cur ? Tell() : origin == e_end ? size : -1;
  // The offset is compared with the distances to both ends instead of being added first, so a huge
  // one can't overflow. At 4 of 10 bytes, e_cur takes -4 to 6; an unknown origin has base -1 and
  // fails.
  QOX_REQUIRE_AS("offset <= (mp_buf_end - mp_buf_begin) && new_pos<=mp_buf_end && mp_buf_begin<=new_pos",
                 base >= 0 && offset <= size - base && offset >= -base, "seek failed");
  mp_pos = mp_buf_begin + base + offset;
  m_count = 0;
  m_avail = std::min<size_t>(m_stream_length, mp_buf_end - mp_pos);
}

std::unique_ptr<Filter> ExtBufInputFilter::Placed(std::unique_ptr<ExtBufInputFilter> iterator) {
  iterator->mp_pos = mp_pos;
  iterator->m_count = m_count;
  // Comes after mp_pos is set, because the window is computed from it.
  iterator->SetStreamLength(m_stream_length);
  return iterator;
}

std::unique_ptr<Filter> ExtBufInputFilter::CreateInputIterator() {
  return Placed(std::make_unique<ExtBufInputFilter>(mp_buf_begin, m_buf_size));
}

// The base is built before m_block takes the reference, so block is still valid in its arguments.
// A null block gives an empty filter.
ExtSharedBufInputFilter::ExtSharedBufInputFilter(RefPtr<RefCountedLargeBuffer> block, size_t size) noexcept
    : ExtBufInputFilter(block ? block->data() : nullptr, block ? std::min<size_t>(size, block->size()) : 0),
      m_block(std::move(block)) {}

std::unique_ptr<Filter> ExtSharedBufInputFilter::CreateInputIterator() {
  return Placed(std::make_unique<ExtSharedBufInputFilter>(m_block, m_buf_size));
}

std::unique_ptr<Filter> ExtSharedBufInputFilter::CreateFromCopy(const void* data, size_t size) {
  auto block = RefCountedLargeBuffer::Create(size);
  if (size) std::memcpy(block->data(), data, size);
  return std::make_unique<ExtSharedBufInputFilter>(std::move(block));
}

StridedExtBufFilter::StridedExtBufFilter(const unsigned char* data, ptrdiff_t stride, size_t row_length,
                                         uint32_t num_rows) noexcept
    : m_data(data), m_stride(stride), m_row_length(row_length), m_num_rows(data ? num_rows : 0) {}

// With stride 8, row 2 and offset 1 this is byte 17.
unsigned char* StridedExtBufFilter::Begin() { return const_cast<unsigned char*>(m_data + m_row * m_stride + m_offset); }

size_t StridedExtBufFilter::Size() {
  if (m_row == m_num_rows) return 0;
  return m_offset < m_row_length ? m_row_length - m_offset : Process();
}

size_t StridedExtBufFilter::Process() {
  m_offset = 0;
  m_row = std::min(m_row + 1, m_num_rows);
  return m_row == m_num_rows ? 0 : m_row_length;
}

size_t StridedExtBufFilter::SetCount(size_t n) {
  const size_t old = Count();
  // Count follows from the position, so the difference is kept: at 12, SetCount(100) stores 88,
  // and three bytes later Count is 103.
  m_count_adjustment += n - old;
  return old;
}

void StridedExtBufFilter::Reset() {
  m_offset = 0;
  m_row = 0;
}

}  // namespace qox::Filters
