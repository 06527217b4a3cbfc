// Tables of old Word files that say something of positions in the text: n + 1 positions, then n elements of one size.
#pragma once

#include "legacy/cfb/ByteReader.h"

namespace qox::Legacy {

class Plex {
public:
  Plex() = default;
  Plex(Bytes table, size_t element_size) noexcept
      : m_size(element_size), m_count(table.size() < 4 ? 0 : (table.size() - 4) / (4 + element_size)) {
    if (table.size() < 4) return;
    m_positions = table.first(4 * (m_count + 1));
    m_elements = table.subspan(m_positions.size());
  }

  size_t GetCount() const noexcept { return m_count; }
  uint32_t GetPosition(size_t index) const noexcept {  // also of the end, behind the last element
    return ByteFields(m_positions).Get<uint32_t>(4 * index);
  }
  Bytes operator[](size_t index) const noexcept { return ByteFields(m_elements).GetPart(index * m_size, m_size); }

private:
  size_t m_size = 0, m_count = 0;
  Bytes m_positions, m_elements;
};

}  // namespace qox::Legacy
