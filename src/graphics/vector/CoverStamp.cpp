#include "graphics/vector/CoverStamp.h"

#include "graphics/vector/ScanlineRasterizer.h"

namespace qox::PDF {

CoverStamp::CoverStamp(ScanlineRasterizer& shape) {
  if (!shape.Rewind()) return;
  const PixelBox all = shape.Bounds();
  m_stride = static_cast<size_t>(all.x2 - all.x1 + 1 + kSpare);
  m_covers = std::make_unique<uint8_t[]>(static_cast<size_t>(all.y2 - all.y1 + 1) * m_stride);
  m_bounds = shape.Draw(m_covers.get(), m_stride);
  if (!m_bounds.IsEmpty())
    m_first = m_covers.get() + static_cast<size_t>(m_bounds.y1 - all.y1) * m_stride + (m_bounds.x1 - all.x1);
}

}  // namespace qox::PDF
