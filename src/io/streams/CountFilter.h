// Counts what is written into it and keeps nothing.
#pragma once

#include "io/streams/Filter.h"

namespace qox::Filters {

class CountFilter final : public BufFilter {
public:
  explicit CountFilter(size_t buffer_size = 2048) : BufFilter(nullptr, buffer_size, false) {}
  const char* GetName() const override { return "CountFilter"; }
  void Flush() override {}
  ptrdiff_t Tell() override { return static_cast<ptrdiff_t>(m_count); }

private:
  size_t Process() override { return m_buf_size; }
};

}  // namespace qox::Filters
