/*
 * Keeps m_pos in step with a buffer that either holds bytes read ahead or collects bytes to be
 * written. Process fills or empties that window through ReadBlock and WriteBlock of the derived
 * class. Derived seeks check their goal with SeekTarget and then call MoveTo, which keeps the
 * window where it can.
 */
#include "io/streams/PositionedFilter.h"

#include <algorithm>

#include "base/core/Exception.h"

namespace qox::Filters {

void PositionedFilter::Consume(size_t n) {
  m_pos += n;
  if (m_is_input) m_stream_length -= n;
  BufFilter::Consume(n);
}

void PositionedFilter::SetStreamLength(size_t n) {
  m_stream_length = n;
  if (m_is_input) m_avail = std::min(m_avail, n);
}

size_t PositionedFilter::Process() {
  if (m_is_input) return m_stream_length ? ReadBlock(mp_buf_begin, std::min(m_buf_size, m_stream_length)) : 0;
  const size_t waiting = mp_pos - mp_buf_begin;
  // m_pos already counts the waiting bytes: at 130 with 30 waiting, the block belongs at 100.
  WriteBlock(m_pos - waiting, mp_buf_begin, waiting);
  return m_buf_size;
}

void PositionedFilter::WriteBlock(ptrdiff_t, const unsigned char*, size_t) { QOX_FAIL("Not supported call"); }

void PositionedFilter::Flush() {
  if (m_is_input) return;
  // If the write throws, mp_pos stays and the bytes still count as waiting.
  m_avail = Process();
  mp_pos = mp_buf_begin;
}

void PositionedFilter::Reset() {
  if (!m_is_input) m_pos -= mp_pos - mp_buf_begin;
  BufFilter::Reset();
}

void PositionedFilter::MoveTo(ptrdiff_t position, bool may_go_back) {
  const ptrdiff_t distance = position - m_pos;
  const ptrdiff_t behind = may_go_back ? mp_pos - mp_buf_begin : 0;
  // With m_pos 100 and 50 bytes available, a move to 120 keeps the last 30, while 150 lies outside
  // and drops the window. A move to 85 needs may_go_back and at least 15 consumed bytes.
  if (m_is_input && m_avail > 0 && distance >= -behind && distance < static_cast<ptrdiff_t>(m_avail)) {
    mp_pos += distance;
    m_avail = std::min(m_avail - distance, m_stream_length);
    m_count = 0;
  } else {
    BufFilter::Reset();
  }
  m_pos = position;
}

ptrdiff_t PositionedFilter::SeekTarget(ptrdiff_t offset, ReferencePos origin, ptrdiff_t size) const {
  const ptrdiff_t base = origin == e_begin ? 0 : origin == e_cur ? m_pos : size;
  ptrdiff_t target;
  // Only negative and overflowing targets become -1; an upper limit is up to the caller.
  return __builtin_add_overflow(base, offset, &target) || target < 0 ? -1 : target;
}

}  // namespace qox::Filters
