#include "sdf/history/IncrementalSaveData.h"

#include "base/core/Exception.h"

namespace qox::SDF {

IncrementalSaveData::IncrementalSaveData(Filters::FilterReader& reader, uint64_t value, size_t size) : m_value(value) {
  constexpr char kFile[] = "SDF/IncrementalSaveData";
  if (size > UINT32_MAX) {
    Common::Throw("m_data->size() <= static_cast<size_t>(UInt32_Max)", 0, kFile, "qox::SDF::IncrementalSaveData::Data",
                  "Incremental save is too large");
  }
  m_data = RefCountedLargeBuffer::Create(size);
  if (reader.Read(m_data->data(), size) != size) {
    Common::Throw("actually_read == num_bytes_to_read", 0, kFile, "qox::SDF::IncrementalSaveData::IncrementalSaveData",
                  "Unable to read sufficient data from filter");
  }
}

}  // namespace qox::SDF
