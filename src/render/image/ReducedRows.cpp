/*
 * Feeds rows of the source to a window until one more halved row is done, or none are left, and
 * copies the last row of that level.
 */
#include "render/image/ReducedRows.h"

#include <cstring>

namespace qox::PDF {

void ReducedRows::Next(uint8_t* row) {
  const uint32_t done = m_window.RowsDone(m_halvings);
  for (; m_window.RowsDone(m_halvings) == done && m_left; --m_left) {
    m_rows->Next(m_window.NextRow());
    m_window.Commit();
  }
  const std::span<const uint8_t> last = m_window.LastRow(m_halvings);
  std::memcpy(row, last.data(), last.size());
}

}  // namespace qox::PDF
