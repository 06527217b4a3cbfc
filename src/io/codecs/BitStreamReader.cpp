/*
 * Gathers bytes until enough unread bits are there, then returns the uppermost of them and keeps
 * the rest for the next sample.
 */
#include "io/codecs/BitStreamReader.h"

#include "base/core/Exception.h"

namespace qox::Filters {

uint32_t BitStreamReader::GetSample() {
  while (m_num_bits < m_width) {
    const int byte = m_reader.Get();
    if (byte < 0) {
      // Drops the incomplete sample, so that IsAtEnd holds afterwards.
      m_num_bits = 0;
      QOX_FAIL("BitsPerSample per sample is not valid.");
    }
    m_bits = m_bits << 8 | static_cast<unsigned>(byte);
    m_num_bits += 8;
  }
  m_num_bits -= m_width;
  return static_cast<uint32_t>(m_bits >> m_num_bits & ((uint64_t{1} << m_width) - 1));
}

}  // namespace qox::Filters
