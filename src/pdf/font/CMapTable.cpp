#include "pdf/font/CMapTable.h"

namespace qox::PDF::Fnt {
void CMapTable::AddText(uint32_t first, uint32_t last, std::u16string_view text) {
  const std::u16string_view before = text.substr(0, text.size() - 1);
  // Characters beyond the first plane come in long rows with the same first surrogate.
  if (!std::u16string_view(m_texts).ends_with(before)) m_texts += before;
  const auto size = static_cast<uint32_t>(before.size());
  Add({first, last, text.back(), size ? static_cast<uint32_t>(m_texts.size()) - size : 0, size});
}

void CMapTable::Finish() {
  m_singles.insert(m_singles.end(), m_ranges.begin(), m_ranges.end());
  m_ranges = std::move(m_singles);
  SortRanges(m_ranges);
  m_ranges.shrink_to_fit();
  m_singles = {};
}

void CMapTable::Inherit(const CMapTable& other) {
  m_singles = std::move(m_ranges);
  m_ranges = other.m_ranges;
  for (Range& range : m_ranges) {
    if (range.text_size) range.text_at += static_cast<uint32_t>(m_texts.size());
  }
  m_texts += other.m_texts;
  Finish();
}

}  // namespace qox::PDF::Fnt
