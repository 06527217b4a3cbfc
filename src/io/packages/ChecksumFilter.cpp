/*
 * Updates a running zlib CRC-32 with each block read from the source, starting at zero.
 */
#include "io/packages/ChecksumFilter.h"

#include <zlib.h>

namespace qox::Filters {

size_t ChecksumFilter::Process() {
  const size_t size = m_reader.Read(mp_buf_begin, m_buf_size);
  m_sum = static_cast<uint32_t>(crc32(m_sum, mp_buf_begin, static_cast<uInt>(size)));
  return size;
}

}  // namespace qox::Filters
