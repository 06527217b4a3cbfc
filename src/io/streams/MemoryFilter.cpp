/*
 * Keeps a stream in one reference-counted block. A writer gets room from Begin, which has Process
 * grow the block when none is left, and reports its bytes with Consume, which makes them part of
 * the data. MoveTo derives mp_pos and m_avail from the mode and the position, so both must be set
 * anew after the block or the mode has changed.
 */
#include "io/streams/MemoryFilter.h"

#include <algorithm>
#include <cstring>

#include "base/core/Exception.h"
#include "io/streams/ExtBufInputFilter.h"

namespace qox::Filters {

MemoryFilter::MemoryFilter(size_t buffer_size, bool is_input) : BufFilter(std::span<unsigned char>(), is_input) {
  // Never empty, because Process grows by doubling and twice 0 would still give no room.
  UseBlock(RefCountedLargeBuffer::Create(std::max<size_t>(buffer_size, 64)));
  m_data_size = is_input ? buffer_size : 0;
  MoveTo(0);
}

void MemoryFilter::UseBlock(RefPtr<RefCountedLargeBuffer> block) {
  m_block = std::move(block);
  m_block_is_shared = false;
  m_buf_size = m_block->size();
  mp_buf_begin = m_block->data();
  mp_buf_end = mp_buf_begin + m_buf_size;
}

// Leaves mp_pos pointing into the old block: Process sets it afterwards, the other callers use
// MoveTo.
void MemoryFilter::Grow(size_t capacity) {
  auto block = RefCountedLargeBuffer::Create(capacity);
  std::memcpy(block->data(), mp_buf_begin, std::min(capacity, m_buf_size));
  UseBlock(std::move(block));
}

void MemoryFilter::GrowBeyond(size_t size) { Grow(size + std::min<size_t>(1024, SIZE_MAX - size)); }

// Bytes that were skipped are zero, whatever the buffer held there before.
void MemoryFilter::ExtendData(size_t size) {
  if (size <= m_data_size) return;
  if (m_data_size < m_buf_size) std::memset(mp_buf_begin + m_data_size, 0, std::min(size, m_buf_size) - m_data_size);
  m_data_size = size;
}

void MemoryFilter::MoveTo(size_t position) {
  m_count = 0;
  if (m_is_input) {
    mp_pos = mp_buf_begin + position;
    // The position must not exceed m_data_size, or the difference wraps around; Seek checks this.
    m_avail = std::min(m_limit, m_data_size - position);
  } else {
    m_write_cursor = position;
    // For position 100 in a buffer of 64, mp_pos stops at the end and m_avail is 0, so the next
    // Begin calls Process for room.
    mp_pos = mp_buf_begin + std::min(position, m_buf_size);
    m_avail = mp_buf_end - mp_pos;
  }
}

void MemoryFilter::Reset() {
  if (!m_is_input) m_data_size = 0;
  MoveTo(0);
}

void MemoryFilter::SetAsInputFilter() {
  if (m_is_input) return;
  m_is_input = true;
  m_limit = SIZE_MAX;
  MoveTo(0);
}

void MemoryFilter::SetReadMode(bool read) {
  if (read) {
    SetAsInputFilter();
  } else if (m_is_input && m_block_is_shared) {
    Grow(m_buf_size);  // the readers keep the old block
  }
  m_is_input = read;
  MoveTo(0);
}

unsigned char* MemoryFilter::Begin() {
  if (m_avail == 0) m_avail = Process();
  return mp_pos;
}

size_t MemoryFilter::Process() {
  if (m_is_input) return 0;
  if (m_write_cursor <= m_buf_size) {
    Grow(2 * m_buf_size);
  } else {
    // A cursor at 100 with a buffer of 64 gives a block of 1124 bytes, and the gap before the
    // cursor is cleared.
    GrowBeyond(m_write_cursor);
    ExtendData(m_write_cursor);
  }
  mp_pos = mp_buf_begin + m_write_cursor;
  return mp_buf_end - mp_pos;
}

void MemoryFilter::Consume(size_t n) {
  if (!m_is_input && n) {
    // Must come before the cursor moves, or it would clear the new bytes. After 10 bytes and a
    // seek to 50, consuming 5 clears bytes 10 to 49 and makes the size 55.
    ExtendData(m_write_cursor);
    m_write_cursor += n;
    m_data_size = std::max(m_data_size, m_write_cursor);
  }
  BufFilter::Consume(n);
}

void MemoryFilter::SetStreamLength(size_t n) {
  m_limit = n;
  if (m_is_input) m_avail = std::min(m_avail, n);
}

void MemoryFilter::Seek(ptrdiff_t offset, ReferencePos origin) {
  const ptrdiff_t base = origin == e_begin ? 0 : origin == e_cur ? Tell() : origin == e_end ? m_data_size : -1;
  ptrdiff_t new_pos = -1;
  // An unknown origin has base -1 and fails here, as do an overflow and a target before the start.
  const bool valid = base >= 0 && !__builtin_add_overflow(base, offset, &new_pos) && new_pos >= 0;
  QOX_REQUIRE_AS("mp_buf_begin<=new_pos", valid, "File seek failed");
  QOX_REQUIRE_AS("new_pos<=mp_buf_end", !m_is_input || static_cast<size_t>(new_pos) <= m_data_size, "File seek failed");
  MoveTo(new_pos);
}

ptrdiff_t MemoryFilter::Tell() { return m_is_input ? mp_pos - mp_buf_begin : m_write_cursor; }

std::unique_ptr<Filter> MemoryFilter::CreateInputIterator() {
  RefPtr<RefCountedLargeBuffer> block = m_block;
  if (m_is_input) {
    // Makes SetReadMode copy the block before anything is written to it again. An output filter
    // goes on changing its bytes, so its iterator gets a copy at once.
    m_block_is_shared = true;
  } else {
    block = RefCountedLargeBuffer::Create(m_data_size);
    std::memcpy(block->data(), mp_buf_begin, m_data_size);
  }
  auto iterator = std::make_unique<ExtSharedBufInputFilter>(std::move(block), m_data_size);
  if (m_limit != SIZE_MAX) iterator->SetStreamLength(m_limit);
  return iterator;
}

size_t MemoryFilter::Truncate(size_t new_size) {
  QOX_REQUIRE(!m_is_input, "Truncate cannot be applied to read-only filters");
  if (new_size > m_buf_size) GrowBeyond(new_size);
  if (new_size < m_data_size) {
    m_data_size = new_size;
    m_write_cursor = std::min(m_write_cursor, new_size);
  }
  // Does nothing after a cut; a larger size is reached by adding zeros, and the cursor stays where
  // it was.
  ExtendData(new_size);
  MoveTo(m_write_cursor);
  return new_size;
}

}  // namespace qox::Filters
