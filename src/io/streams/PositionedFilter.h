// The base of the filters over files and client streams: it knows its position in the stream, and reads or writes whole
// buffers there.
#pragma once

#include "io/streams/Filter.h"

namespace qox::Filters {

class PositionedFilter : public BufFilter {
public:
  void Consume(size_t n) override;
  void SetStreamLength(size_t n) override;
  void Flush() override;
  ptrdiff_t Tell() override { return m_pos; }
  void Reset() override;  // drops the window; an output filter forgets the bytes in it

protected:
  PositionedFilter(size_t buffer_size, bool is_input) : BufFilter(nullptr, buffer_size, is_input) {}

  size_t Process() final;
  virtual size_t ReadBlock(unsigned char* to, size_t n) = 0;  // at m_pos; 0 at the end
  virtual void WriteBlock(ptrdiff_t position, const unsigned char* from, size_t n);

  // A new position, with the count at 0. What an output filter holds must have been written before. The window stays
  // when the position lies in it: ahead of the old one, or also behind it where the stream is known not to have
  // changed.
  void MoveTo(ptrdiff_t position, bool may_go_back = false);
  // Where a seek leads, or -1.
  ptrdiff_t SeekTarget(ptrdiff_t offset, ReferencePos origin, ptrdiff_t size) const;

  ptrdiff_t m_pos = 0;                // of the next byte to consume
  size_t m_stream_length = SIZE_MAX;  // bytes that may still be read, those in the window included
};

}  // namespace qox::Filters
