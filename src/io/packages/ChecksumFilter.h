// Hands on the bytes below it and sums them up as ZIP archives do.
#pragma once

#include "io/codecs/Codecs.h"

namespace qox::Filters {

class ChecksumFilter final : public ReadingFilter {
public:
  explicit ChecksumFilter(std::unique_ptr<Filter> source) : ReadingFilter(std::move(source), 1 << 16) {}
  const char* GetName() const override { return "ChecksumFilter"; }
  uint32_t GetSum() const { return m_sum; }  // of all that was asked for so far

private:
  size_t Process() override;

  uint32_t m_sum = 0;
};

}  // namespace qox::Filters
