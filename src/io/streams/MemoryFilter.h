// A stream in memory that grows as it is written, and is read back or handed out to readers of its own.
//
// Its bytes lie in a shared block: iterators over written data get a copy, those over an input filter share it.
#pragma once

#include "base/core/RefCountedBuffer.h"
#include "io/streams/Filter.h"

namespace qox::Filters {

class MemoryFilter : public BufFilter {
public:
  // Room for at least 64 bytes. An input filter delivers all of it, zeros until GetBuffer is used to fill it.
  MemoryFilter(size_t buffer_size, bool is_input);

  unsigned char* GetBuffer() noexcept { return mp_buf_begin; }
  void SetAsInputFilter();  // reads what was written, from the start

  const char* GetName() const override { return "MemoryFilter"; }
  unsigned char* Begin() override;
  void Consume(size_t n) override;
  size_t Count() const override { return m_is_input ? m_count : m_data_size; }
  void SetStreamLength(size_t n) override;
  void Flush() override {}
  bool CanSeek() const override { return true; }
  void Seek(ptrdiff_t offset, ReferencePos origin) override;  // an output filter may go beyond its end
  ptrdiff_t Tell() override;
  std::unique_ptr<Filter> CreateInputIterator() override;
  size_t Truncate(size_t new_size) override;
  size_t GetTotalSize() override { return m_data_size; }
  bool CanSetReadMode() const override { return true; }
  void SetReadMode(bool read) override;  // to the start; the data stays
  void Reset() override;                 // to the start; an output filter forgets its data

protected:
  size_t Process() override;

private:
  void UseBlock(RefPtr<RefCountedLargeBuffer> block);
  void Grow(size_t capacity);
  void GrowBeyond(size_t size);
  void ExtendData(size_t size);
  void MoveTo(size_t position);

  RefPtr<RefCountedLargeBuffer> m_block;
  size_t m_limit = SIZE_MAX;  // an input filter delivers at most so much from its last position
  size_t m_write_cursor = 0;  // may lie beyond the buffer
  size_t m_data_size = 0;     // valid bytes
  bool m_block_is_shared = false;
};

}  // namespace qox::Filters
