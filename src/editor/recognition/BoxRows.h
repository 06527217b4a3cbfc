// Boxes by the rows that they lie in, so that those near a height are found without looking at all of them.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <unordered_map>
#include <vector>

#include "base/values/Rect.h"

namespace qox::PDF::Editor {

class BoxRows {
public:
  void Add(const Rect& box, uint32_t number) {
    constexpr int32_t kMostRows = 16;  // what is taller is looked at each time
    const int32_t first = GetRow(box.y1), last = GetRow(box.y2);
    if (last - first >= kMostRows) return m_tall.push_back(number);
    for (int32_t row = first; row <= last; ++row) m_rows[row].push_back(number);
  }

  // Those that may lie between the heights, some of them several times
  template <class Use>
  void Visit(double bottom, double top, Use use) const {
    for (const uint32_t number : m_tall) use(number);
    const int32_t first = GetRow(bottom), last = GetRow(top);
    if (static_cast<size_t>(last - first) > m_rows.size()) {
      for (const auto& [row, numbers] : m_rows)
        if (row >= first && row <= last) std::ranges::for_each(numbers, use);
      return;
    }
    for (int32_t row = first; row <= last; ++row)
      if (const auto found = m_rows.find(row); found != m_rows.end()) std::ranges::for_each(found->second, use);
  }

private:
  static int32_t GetRow(double y) {
    constexpr double kHeight = 16, kFarthest = 1e6;
    return static_cast<int32_t>(std::floor(std::clamp(y, -kFarthest, kFarthest) / kHeight));
  }

  std::unordered_map<int32_t, std::vector<uint32_t>> m_rows;
  std::vector<uint32_t> m_tall;
};

}  // namespace qox::PDF::Editor
