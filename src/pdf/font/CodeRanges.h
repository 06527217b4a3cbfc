// Sorted ranges of codes, made from definitions that may overlap.
//
// A Range has `first` and `last`, From(code), which is its part from that code on, and IsContinuedBy(next), whether a
// range that begins right behind its end says the same.
#pragma once

#include <algorithm>
#include <cstdint>
#include <queue>
#include <vector>

namespace qox::PDF::Fnt {

// Cuts the ranges so that none overlap. Where they did, the earlier in the list wins.
template <class Range>
void SortRanges(std::vector<Range>& ranges) {
  const auto touch = [](const Range& a, const Range& b) { return a.last >= b.first; };
  if (std::adjacent_find(ranges.begin(), ranges.end(), touch) == ranges.end()) return;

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
    Range piece = strongest.From(static_cast<uint32_t>(at));
    if (next < by_start.size()) piece.last = std::min(piece.last, ranges[by_start[next]].first - 1);
    at = uint64_t{piece.last} + 1;
    // Pieces of one range come together again, and so do ranges that overlap but agree.
    Range* before = result.empty() || result.back().last + 1 != piece.first ? nullptr : &result.back();
    if (before && strongest.first < piece.first && before->IsContinuedBy(piece))
      before->last = piece.last;
    else
      result.push_back(piece);
  }
  ranges = std::move(result);
}

// Null when no range has the code.
template <class Range>
const Range* FindRange(const std::vector<Range>& ranges, uint32_t code) noexcept {
  auto found = std::upper_bound(ranges.begin(), ranges.end(), code,
                                [](uint32_t wanted, const Range& range) { return wanted < range.first; });
  return found != ranges.begin() && code <= (--found)->last ? &*found : nullptr;
}

}  // namespace qox::PDF::Fnt
