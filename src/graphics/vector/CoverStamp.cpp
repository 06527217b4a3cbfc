/*
 * Rasterizes a shape once into a zeroed buffer and then shrinks the bounds to the pixels that have
 * cover.
 */
#include "graphics/vector/CoverStamp.h"

#include "graphics/vector/ScanlineRasterizer.h"

namespace qox::inline Geometry {

CoverStamp::CoverStamp(ScanlineRasterizer& shape) {
  // The stamp stays as the default constructor makes it.
  if (!shape.Rewind()) return;
  m_bounds = shape.Bounds();
  m_stride = static_cast<size_t>(m_bounds.x2 - m_bounds.x1 + 1 + kSpare);
  m_covers = std::make_unique<uint8_t[]>(static_cast<size_t>(m_bounds.y2 - m_bounds.y1 + 1) * m_stride);
  m_first = m_covers.get();
  shape.Draw(m_covers.get(), m_stride);
  CutEmptyEdges();
}

// The memory stays as it is; m_first moves along with the top and left bounds, because Row counts
// from there.
void CoverStamp::CutEmptyEdges() {
  const auto is_row_empty = [this](int32_t y) {
    const uint8_t* const row = Row(y);
    return std::all_of(row, row + (m_bounds.x2 - m_bounds.x1 + 1), [](uint8_t cover) { return cover == 0; });
  };
  while (!m_bounds.IsEmpty() && is_row_empty(m_bounds.y2)) --m_bounds.y2;
  while (!m_bounds.IsEmpty() && is_row_empty(m_bounds.y1)) ++m_bounds.y1, m_first += m_stride;
  // From here on some pixel has cover, so the loops over columns end without checking the bounds.
  if (m_bounds.IsEmpty()) return;
  const auto is_column_empty = [this](int32_t x) {
    for (int32_t y = m_bounds.y1; y <= m_bounds.y2; ++y)
      if (Row(y)[x - m_bounds.x1]) return false;
    return true;
  };
  while (is_column_empty(m_bounds.x2)) --m_bounds.x2;
  while (is_column_empty(m_bounds.x1)) ++m_bounds.x1, ++m_first;
}

}  // namespace qox::inline Geometry
