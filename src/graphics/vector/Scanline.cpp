#include "graphics/vector/Scanline.h"

#include <algorithm>

namespace qox::inline Geometry {

// The covers move to a larger place, and the spans that point to them follow.
void Scanline::Grow(size_t count) {
  std::vector<uint8_t> larger(std::max<size_t>({256, m_covers.size() * 2, m_used + count}));
  std::copy_n(m_covers.begin(), m_used, larger.begin());
  const std::less<const uint8_t*> is_before;
  for (CoverSpan& span : m_spans) {
    const bool is_own = !is_before(span.covers, m_covers.data()) && is_before(span.covers, m_covers.data() + m_used);
    if (is_own) span.covers = larger.data() + (span.covers - m_covers.data());
  }
  m_covers.swap(larger);
}

}  // namespace qox::inline Geometry
