// Reads several input filters one after the other as one stream. They stay their owner's.
#pragma once

#include <vector>

#include "io/streams/Filter.h"

namespace qox::Filters {

class ChainedFilter : public BufFilter {
public:
  ChainedFilter(std::vector<Filter*> filters, size_t buffer_size)
      : BufFilter(nullptr, buffer_size, true), m_filters(std::move(filters)) {}

  const char* GetName() const override { return "ChainedFilter"; }
  void Flush() override {}

protected:
  size_t Process() override;

private:
  std::vector<Filter*> m_filters;
  size_t m_current = 0;
};

}  // namespace qox::Filters
