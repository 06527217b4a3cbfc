/*
 * Halves each row in a buffer of its own and the last time into the caller's row, so at least one
 * halving is needed; width 5 goes to 3, then 2.
 */
#include "render/image/NarrowRows.h"

#include <cstring>

#include "render/image/MixRows.h"

namespace qox::PDF {

void NarrowRows::Next(uint8_t* row) {
  m_rows->Next(m_row.data());
  const auto size = static_cast<size_t>(m_sample_size);
  uint32_t width = m_width;
  for (uint32_t i = 0; i < m_halvings; ++i) {
    uint8_t* const end = m_row.data() + width * size;
    std::memcpy(end, end - size, size);  // an odd last sample is its own neighbour
    width = (width + 1) / 2;
    MeanOfNeighbours(m_sample_size, m_row.data(), i + 1 == m_halvings ? row : m_row.data(), width);
  }
}

}  // namespace qox::PDF
