// Input filters over bytes that already lie in memory: what a reader sees is the block itself, nothing is copied.
#pragma once

#include "base/core/RefCountedBuffer.h"
#include "io/streams/Filter.h"

namespace qox::Filters {

// Reads memory of the caller, which must outlive the filter and its iterators.
class ExtBufInputFilter : public BufFilter {
public:
  ExtBufInputFilter(const unsigned char* data, size_t size) noexcept;

  const char* GetName() const override { return "ExtBufFlt"; }
  void Consume(size_t n) override;
  size_t SetCount(size_t n) override;
  void SetStreamLength(size_t n) override;
  void Flush() override {}
  bool CanSeek() const override { return true; }
  void Seek(ptrdiff_t offset, ReferencePos origin) override;
  ptrdiff_t Tell() override { return mp_pos - mp_buf_begin; }
  std::unique_ptr<Filter> CreateInputIterator() override;  // stands where this filter does

protected:
  size_t Process() override { return 0; }
  std::unique_ptr<Filter> Placed(std::unique_ptr<ExtBufInputFilter> iterator);

private:
  size_t m_stream_length = SIZE_MAX;  // bytes that may still be read
};

// Reads a shared block and keeps it alive.
class ExtSharedBufInputFilter : public ExtBufInputFilter {
public:
  static constexpr size_t kWholeBlock = SIZE_MAX;

  explicit ExtSharedBufInputFilter(RefPtr<RefCountedLargeBuffer> block, size_t size = kWholeBlock) noexcept;
  static std::unique_ptr<Filter> CreateFromCopy(const void* data, size_t size);

  const char* GetName() const override { return "ExtSharedBufInputFilter"; }
  std::unique_ptr<Filter> CreateInputIterator() override;

private:
  RefPtr<RefCountedLargeBuffer> m_block;
};

// Reads the first bytes of each row of a bitmap in memory and skips the padding behind them.
class StridedExtBufFilter : public Filter {
public:
  StridedExtBufFilter(const unsigned char* data, ptrdiff_t stride, size_t row_length, uint32_t num_rows) noexcept;

  const char* GetName() const override { return "StrideExtBufFilter"; }
  unsigned char* Begin() override;
  size_t Size() override;
  void Consume(size_t n) override { m_offset += n; }
  size_t Count() const override { return m_row * m_row_length + m_offset + m_count_adjustment; }
  size_t SetCount(size_t n) override;
  void Flush() override {}
  bool IsInputFilter() const override { return true; }
  virtual void Reset();

protected:
  size_t Process() override;  // moves to the next row

  const unsigned char* m_data;
  ptrdiff_t m_stride;
  size_t m_row_length;
  size_t m_offset = 0;  // in the current row
  uint32_t m_row = 0;
  int64_t m_count_adjustment = 0;
  uint32_t m_num_rows;
};

}  // namespace qox::Filters
