// The bytes of one incremental save, kept for undoing it. Copies share them.
#pragma once

#include "base/core/RefCountedBuffer.h"
#include "base/core/StringRef.h"
#include "io/streams/FilterRW.h"

namespace qox::SDF {

class IncrementalSaveData {
public:
  // Reads `size` bytes. The value is the caller's own and is only kept.
  IncrementalSaveData(Filters::FilterReader& reader, uint64_t value, size_t size);

  StringRef Data() const noexcept { return StringRef(m_data->data(), m_data->size()); }
  uint64_t GetValue() const noexcept { return m_value; }

private:
  RefPtr<RefCountedLargeBuffer> m_data;
  uint64_t m_value;
};

}  // namespace qox::SDF
