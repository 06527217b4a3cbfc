#include "sdf/history/IncrementalSaveData.h"

#include "base/core/Exception.h"

namespace qox::SDF {

IncrementalSaveData::IncrementalSaveData(Filters::FilterReader& reader, uint64_t value, size_t size) : m_value(value) {
  QOX_REQUIRE_AS("m_data->size() <= static_cast<size_t>(UInt32_Max)", size <= UINT32_MAX,
                 "Incremental save is too large");
  m_data = RefCountedLargeBuffer::Create(size);
  QOX_REQUIRE_AS("actually_read == num_bytes_to_read", reader.Read(m_data->data(), size) == size,
                 "Unable to read sufficient data from filter");
}

}  // namespace qox::SDF
