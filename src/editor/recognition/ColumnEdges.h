// Where the texts of a page begin and end, to find out on which side a short one is aligned with others.
#pragma once

#include <algorithm>
#include <cmath>
#include <span>
#include <unordered_map>

#include "editor/story/Story.h"

namespace qox::PDF::Editor {

class ColumnEdges {
public:
  void Add(const Stretch& text) {
    const int64_t begin = GetCell(text.begin), end = GetCell(text.end);
    ++m_begins[begin];
    ++m_ends[end];
    ++m_both[GetPair(begin, end)];
  }

  // Of a text that was added, too. Numbers of the same length begin and end alike: they are aligned by their ends.
  bool EndsWithOthers(const Stretch& text, bool is_number) const {
    const int64_t begin = GetCell(text.begin), end = GetCell(text.end);
    uint32_t begins = 0, ends = 0, both = 0;
    for (int64_t i = -1; i <= 1; ++i) {
      begins += Get(m_begins, begin + i);
      ends += Get(m_ends, end + i);
      for (int64_t k = -1; k <= 1; ++k) both += Get(m_both, GetPair(begin + i, end + k));
    }
    const uint32_t only_ends = ends - both, only_begins = begins - both;
    constexpr uint32_t kEnough = 2;
    return is_number ? ends > 1 && only_ends >= only_begins : only_ends >= kEnough && only_begins == 0;
  }

  uint32_t CountEnds(double place) const {
    const int64_t end = GetCell(place);
    return Get(m_ends, end - 1) + Get(m_ends, end) + Get(m_ends, end + 1);
  }

private:
  using Counts = std::unordered_map<int64_t, uint32_t>;

  static int64_t GetCell(double place) {  // a point wide: those beside it count, too
    constexpr double kFarthest = 1e6;
    return std::llround(std::clamp(place, -kFarthest, kFarthest));
  }
  static int64_t GetPair(int64_t begin, int64_t end) { return begin * 10000019 + end; }
  static uint32_t Get(const Counts& counts, int64_t cell) {
    const auto found = counts.find(cell);
    return found == counts.end() ? 0 : found->second;
  }

  Counts m_begins, m_ends, m_both;
};

// "1,250.00 €"
inline bool IsNumber(std::span<const Letter> text) {
  const auto is_digit = [](const Letter& letter) { return letter.unit >= '0' && letter.unit <= '9'; };
  return std::ranges::any_of(text, is_digit) && std::ranges::all_of(text, [&](const Letter& letter) {
           constexpr std::u32string_view kSigns = U".,'’+-−–()%$€£¥";
           return letter.IsBlank() || is_digit(letter) || kSigns.find(letter.unit) != kSigns.npos;
         });
}

}  // namespace qox::PDF::Editor
