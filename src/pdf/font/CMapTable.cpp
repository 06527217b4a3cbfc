/*
 * Collects mappings in two lists, single codes and ranges, and makes them one sorted list that can
 * be searched. Finish merges them directly if they are in order and don't overlap, and otherwise
 * leaves it to SortRanges.
 */
#include "pdf/font/CMapTable.h"

#include <algorithm>
#include <iterator>

namespace qox::PDF::Fnt {
namespace {

// Most programs have single codes and ranges in order, and no code twice. False for others.
bool Merge(const std::vector<CMapTable::Range>& singles, const std::vector<CMapTable::Range>& ranges,
           std::vector<CMapTable::Range>& all) {
  constexpr auto kFirst = &CMapTable::Range::first;
  if (!std::ranges::is_sorted(singles, {}, kFirst) || !std::ranges::is_sorted(ranges, {}, kFirst)) return false;
  all.reserve(singles.size() + ranges.size());
  std::ranges::merge(singles, ranges, std::back_inserter(all), {}, kFirst, kFirst);
  const auto touch = [](const CMapTable::Range& a, const CMapTable::Range& b) { return a.last >= b.first; };
  return std::ranges::adjacent_find(all, touch) == all.end();
}

}  // namespace

void CMapTable::AddText(uint32_t first, uint32_t last, std::u16string_view text) {
  const std::u16string_view before = text.substr(0, text.size() - 1);
  // Characters beyond the first plane come in long rows with the same first surrogate.
  if (!std::u16string_view(m_texts).ends_with(before)) m_texts += before;
  // Whether appended or reused, the units before the last one are now at the end of m_texts.
  const auto size = static_cast<uint32_t>(before.size());
  Add({first, last, text.back(), size ? static_cast<uint32_t>(m_texts.size()) - size : 0, size});
}

void CMapTable::Finish() {
  std::vector<Range> all;
  if (!Merge(m_singles, m_ranges, all)) {
    // Singles are put in front of the ranges, so that they take precedence where both map a code.
    all = std::move(m_singles);
    all.insert(all.end(), m_ranges.begin(), m_ranges.end());
    SortRanges(all);
    all.shrink_to_fit();
  }
  m_ranges = std::move(all);
  m_singles = {};
}

// What this table maps is passed off as singles, which take precedence in Finish. The other
// table's texts go behind this one's, so its offsets are shifted by the old size before appending.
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
