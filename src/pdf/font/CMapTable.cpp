#include "pdf/font/CMapTable.h"

#include <algorithm>
#include <queue>

namespace qox::PDF::Fnt {
namespace {

using Range = CMapTable::Range;

// Whether `next` goes on where `range` ends, with the same texts.
bool Continues(const Range& range, const Range& next) {
  return range.last + 1 == next.first && range.ValueOf(next.first) == next.value && range.text_at == next.text_at &&
         range.text_size == next.text_size;
}

bool IsInOrder(const std::vector<Range>& ranges) {
  return std::adjacent_find(ranges.begin(), ranges.end(),
                            [](const Range& a, const Range& b) { return a.last >= b.first; }) == ranges.end();
}

// Cuts overlapping ranges, of which the earlier in the list win, into such that don't overlap.
std::vector<Range> Untangle(const std::vector<Range>& ranges) {
  std::vector<uint32_t> by_start(ranges.size());
  for (uint32_t i = 0; i < by_start.size(); ++i) by_start[i] = i;
  std::stable_sort(by_start.begin(), by_start.end(),
                   [&](uint32_t a, uint32_t b) { return ranges[a].first < ranges[b].first; });
  std::vector<Range> result;
  result.reserve(ranges.size());
  std::priority_queue<uint32_t, std::vector<uint32_t>, std::greater<>> open;  // those that began, the strongest first
  uint64_t at = 0;                                                            // everything below is done
  for (size_t next = 0; next < by_start.size() || !open.empty();) {
    if (open.empty()) at = std::max<uint64_t>(at, ranges[by_start[next]].first);
    while (next < by_start.size() && ranges[by_start[next]].first <= at) open.push(by_start[next++]);
    const Range& strongest = ranges[open.top()];
    if (strongest.last < at) {
      open.pop();
      continue;
    }
    const uint32_t first = static_cast<uint32_t>(at);
    const uint32_t last =
        next < by_start.size() ? std::min(strongest.last, ranges[by_start[next]].first - 1) : strongest.last;
    const Range piece{first, last, strongest.ValueOf(first), strongest.text_at, strongest.text_size};
    // Pieces of one range come together again, and so do ranges that overlap but agree.
    if (!result.empty() && strongest.first < first && Continues(result.back(), piece))
      result.back().last = last;
    else
      result.push_back(piece);
    at = uint64_t{last} + 1;
  }
  return result;
}

}  // namespace

void CMapTable::AddText(uint32_t first, uint32_t last, std::u16string_view text) {
  const std::u16string_view before = text.substr(0, text.size() - 1);
  // Characters beyond the first plane come in long rows with the same first surrogate.
  if (!std::u16string_view(m_texts).ends_with(before)) m_texts += before;
  const auto size = static_cast<uint32_t>(before.size());
  Add({first, last, text.back(), size ? static_cast<uint32_t>(m_texts.size()) - size : 0, size});
}

void CMapTable::Finish() {
  m_singles.insert(m_singles.end(), m_ranges.begin(), m_ranges.end());
  m_ranges = IsInOrder(m_singles) ? std::move(m_singles) : Untangle(m_singles);
  m_ranges.shrink_to_fit();
  m_singles = {};
}

const CMapTable::Range* CMapTable::Find(uint32_t code) const noexcept {
  auto found = std::upper_bound(m_ranges.begin(), m_ranges.end(), code,
                                [](uint32_t wanted, const Range& range) { return wanted < range.first; });
  return found != m_ranges.begin() && code <= (--found)->last ? &*found : nullptr;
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
