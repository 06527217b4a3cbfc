// A stream that the client implements as a set of callbacks.
#pragma once

#include <cstdint>
#include <memory>

#include "io/streams/PositionedFilter.h"

namespace qox::Filters {

// Each gets the client's pointer back. The layout is that of the C interface. A reader needs m_read, a writer m_write,
// a stream that seeks m_seek and m_tell; the others may be null.
struct FilterCallbacks {
  int32_t (*m_seek)(void* stream, int32_t offset, int32_t origin);  // 0: done
  int64_t (*m_tell)(void* stream);
  int64_t (*m_truncate)(void* stream, int64_t new_size);
  int32_t (*m_flush)(void* stream);
  uint64_t (*m_read)(void* to, uint64_t size, uint64_t count, void* stream);  // as fread and fwrite, size is 1
  uint64_t (*m_write)(const void* from, uint64_t size, uint64_t count, void* stream);
  void* (*m_create_input_iterator)(void* stream);  // a Filter, or null
  void (*m_release)(void* stream);
};

class CWrapFilterBase : public PositionedFilter {
public:
  enum Mode { e_read_mode = 0, e_write_mode = 1, e_append_mode = 2 };

  // The filter releases the client's stream at its end; flush before.
  CWrapFilterBase(Mode mode, void* stream, const FilterCallbacks& callbacks);

  const char* GetName() const override { return "CWrapFilterBase"; }
  void Flush() override;
  bool CanSeek() const override { return m_callbacks.m_seek; }
  void Seek(ptrdiff_t offset, ReferencePos origin) override;
  // The client's own, or one that shares the client's stream: then the two must take turns, and the last one releases
  // it.
  std::unique_ptr<Filter> CreateInputIterator() override;
  size_t Truncate(size_t new_size) override;

protected:
  size_t ReadBlock(unsigned char* to, size_t n) override;
  void WriteBlock(ptrdiff_t position, const unsigned char* from, size_t n) override;

private:
  explicit CWrapFilterBase(const CWrapFilterBase& origin);
  bool SeekStream(ptrdiff_t position);
  bool StandsAt(ptrdiff_t position);
  bool IsEnd(ptrdiff_t position);

  FilterCallbacks m_callbacks;
  std::shared_ptr<void> m_stream;
  Mode m_mode;
};

}  // namespace qox::Filters
