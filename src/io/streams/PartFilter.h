// Reads a part of a seekable filter as a stream of its own: positions count from its first byte, and it ends with its
// last one.
#pragma once

#include "io/streams/PositionedFilter.h"

namespace qox::Filters {

class PartFilter : public PositionedFilter {
public:
  // The next `length` bytes of `whole`.
  PartFilter(std::unique_ptr<Filter> whole, size_t length);

  const char* GetName() const override { return "PartFilter"; }
  bool CanSeek() const override { return true; }
  void Seek(ptrdiff_t offset, ReferencePos origin) override;
  std::unique_ptr<Filter> CreateInputIterator() override;  // stands at the start

protected:
  size_t ReadBlock(unsigned char* to, size_t n) override;

private:
  std::unique_ptr<Filter> m_whole;
  ptrdiff_t m_start;
  size_t m_length;
};

// What is handed to others: they must not get at the rest by seeking.
std::unique_ptr<Filter> TakePart(std::unique_ptr<Filter> whole, size_t length);

}  // namespace qox::Filters
