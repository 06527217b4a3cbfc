/*
 * Moves bytes between a 1024-byte window and a stream that is reached through the client's
 * callbacks. ReadBlock and WriteBlock carry the data, and both first bring the stream to the place
 * they need, because a filter made by CreateInputIterator may share the stream and have moved it.
 * m_pos is this filter's own position, while the client's stream can stand elsewhere. Seek and
 * SeekStream hide that the client takes 32-bit offsets.
 */
#include "io/streams/CWrapFilterBase.h"

#include <algorithm>

#include "base/core/Exception.h"

namespace qox::Filters {
namespace {

constexpr size_t kClientBufferSize = 1024;

}  // namespace

CWrapFilterBase::CWrapFilterBase(Mode mode, void* stream, const FilterCallbacks& callbacks)
    : PositionedFilter(kClientBufferSize, mode == e_read_mode),
      m_callbacks(callbacks),
      m_stream(stream,
               [release = callbacks.m_release](void* released) {
                 // Runs once, when the last filter that shares the stream goes. The deleter holds
                 // its own copy of the callback, so it doesn't depend on the filter that made it.
                 if (release) release(released);
               }),
      m_mode(mode) {}

// The copy is an input filter with an empty window. Bytes still in the origin's window are not
// taken over, so its first ReadBlock seeks to m_pos if the stream stands elsewhere.
CWrapFilterBase::CWrapFilterBase(const CWrapFilterBase& origin)
    : PositionedFilter(kClientBufferSize, true),
      m_callbacks(origin.m_callbacks),
      m_stream(origin.m_stream),
      m_mode(origin.m_mode) {
  m_pos = origin.m_pos;
  m_stream_length = origin.m_stream_length;
}

// The client takes 32-bit offsets, so a far position is reached in steps.
bool CWrapFilterBase::SeekStream(ptrdiff_t position) {
  ReferencePos origin = e_begin;
  // For 5000000000 the steps are 2147483647 from the start, then 2147483647 and 705032706 from
  // where the stream stands. The body runs at least once, so position 0 is a real seek too.
  do {
    const auto step = static_cast<int32_t>(std::min<ptrdiff_t>(position, INT32_MAX));
    if (m_callbacks.m_seek(m_stream.get(), step, origin) != 0) return false;
    position -= step;
    origin = e_cur;
  } while (position > 0);
  return true;
}

// A stream that can't seek is read or written as it comes.
bool CWrapFilterBase::StandsAt(ptrdiff_t position) {
  // The order matters: without m_seek nothing is called, so m_tell may be null as well. Asking
  // m_tell before seeking spares a seek when blocks follow each other.
  return !CanSeek() || m_callbacks.m_tell(m_stream.get()) == position || SeekStream(position);
}

// Clients may hand over less than was asked for, but who looks at the first bytes of a file wants to see them together.
size_t CWrapFilterBase::ReadBlock(unsigned char* to, size_t n) {
  if (!StandsAt(m_pos)) {
    throw Common::ReadFailure({"m_seek(m_stream, static_cast<long>(m_pos), e_begin) == 0", __LINE__, __FILE__,
                               __PRETTY_FUNCTION__, "Operation file seek failed", 0});
  }
  size_t size = 0;
  while (size < n) {
    const size_t read = m_callbacks.m_read(to + size, 1, n - size, m_stream.get());
    if (!read) break;
    // A client that reports more than was asked for can't push size past n.
    size += std::min(read, n - size);
  }
  // Less than n is accepted at the end of the stream. IsEnd leaves the stream at its end, which
  // does no harm since the next block goes through StandsAt.
  if (size < n && !IsEnd(m_pos + static_cast<ptrdiff_t>(size))) {
    throw Common::ReadFailure(
        {"size == n", __LINE__, __FILE__, __PRETTY_FUNCTION__, "The stream can't be read to its end", 0});
  }
  return size;
}

// Clients tell of an error as of the end. What is missing must not be taken for damage of the data.
bool CWrapFilterBase::IsEnd(ptrdiff_t position) {
  // A stream that can't seek, or can't seek to its end, counts as ended because its length can't
  // be asked.
  return !CanSeek() || m_callbacks.m_seek(m_stream.get(), 0, e_end) != 0 ||
         m_callbacks.m_tell(m_stream.get()) <= position;
}

void CWrapFilterBase::WriteBlock(ptrdiff_t position, const unsigned char* from, size_t bytes_to_write) {
  if (m_mode == e_append_mode) {
    // Appending ignores position: the data goes behind whatever the stream holds by now.
    if (CanSeek()) m_callbacks.m_seek(m_stream.get(), 0, e_end);
  } else if (!StandsAt(position)) {
    QOX_REQUIRE_AS("m_seek(m_stream, static_cast<long>(m_write_pos), e_begin) == 0", false,
                   "Operation file seek failed");
  }
  // Unlike a short read, a short write is not continued but raises an error.
  const size_t count_bytes = m_callbacks.m_write(from, 1, bytes_to_write, m_stream.get());
  QOX_REQUIRE(count_bytes == bytes_to_write, "Error writing to the file");
}

void CWrapFilterBase::Flush() {
  // The base class comes first, so that what it writes out is covered by the client's flush.
  PositionedFilter::Flush();
  if (!m_is_input && m_callbacks.m_flush) m_callbacks.m_flush(m_stream.get());
}

void CWrapFilterBase::Seek(ptrdiff_t offset, ReferencePos origin) {
  if (!CanSeek()) return PositionedFilter::Seek(offset, origin);
  // Pending bytes belong to the old position, so they go out before the stream moves.
  if (!m_is_input && mp_pos != mp_buf_begin) PositionedFilter::Flush();
  // With m_pos 100 and 50 bytes available, offsets 100 to 149 are served from the window and 150
  // goes to the client.
  if (m_is_input && origin == e_begin && offset >= m_pos && offset - m_pos < static_cast<ptrdiff_t>(m_avail)) {
    return MoveTo(offset);
  }
  // The client's stream stands ahead of this filter by what is still in the window.
  const ptrdiff_t target = origin == e_end ? 0 : SeekTarget(offset, origin, 0);
  // A seek from the end is one step. An offset beyond 32 bits changes in the cast, fails the
  // comparison below and raises an error.
  const auto from_end = static_cast<int32_t>(offset);
  const bool done = origin == e_end ? from_end == offset && m_callbacks.m_seek(m_stream.get(), from_end, e_end) == 0
                                    : target >= 0 && SeekStream(target);
  if (!done) QOX_FAIL("File seek failed");
  // The window holds bytes of the old place. The count starts again from 0 too.
  BufFilter::Reset();
  // After a seek from the end only the client knows the position.
  m_pos = m_callbacks.m_tell(m_stream.get());
}

size_t CWrapFilterBase::Truncate(size_t new_size) {
  return m_callbacks.m_truncate ? m_callbacks.m_truncate(m_stream.get(), new_size)
                                : PositionedFilter::Truncate(new_size);
}

std::unique_ptr<Filter> CWrapFilterBase::CreateInputIterator() {
  if (m_callbacks.m_create_input_iterator) {
    // The client's pointer must have been a Filter pointer when it became void, as the cast back
    // can't adjust the address. The filter is owned from here on.
    std::unique_ptr<Filter> input_iterator(static_cast<Filter*>(m_callbacks.m_create_input_iterator(m_stream.get())));
    if (input_iterator) {
      QOX_REQUIRE_AS("input_iterator->CanSeek() && input_iterator->IsInputFilter()",
                     input_iterator->CanSeek() && input_iterator->IsInputFilter(), "%s", "");
      return input_iterator;
    }
  }
  QOX_REQUIRE_AS("CanSeek() && IsInputFilter()", CanSeek() && IsInputFilter(), "%s", "");
  return std::unique_ptr<Filter>(new CWrapFilterBase(*this));
}

}  // namespace qox::Filters
