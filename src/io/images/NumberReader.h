/*
 * Hands out numbers by shrinking a view of bytes that it does not own, so the bytes must outlive
 * it. Get(2) on the single byte 0x12 gives 0x1200, and then AtEnd() is true.
 */
#pragma once

#include <algorithm>
#include <cstdint>
#include <span>

namespace qox::Filters {

using Bytes = std::span<const unsigned char>;

// Big-endian numbers one after another. Beyond the end there are zeros.
class NumberReader {
public:
  explicit NumberReader(Bytes data) : m_data(data) {}
  uint64_t Get(size_t num_bytes) {
    uint64_t value = 0;
    for (size_t i = 0; i < num_bytes; ++i) value = value << 8 | (i < m_data.size() ? m_data[i] : 0);
    Skip(num_bytes);
    return value;
  }
  void Skip(size_t num_bytes) { m_data = m_data.subspan(std::min(num_bytes, m_data.size())); }
  Bytes Rest() const { return m_data; }
  bool AtEnd() const { return m_data.empty(); }

private:
  Bytes m_data;
};

}  // namespace qox::Filters
