// Which pixels of a page or a group were painted: of each row, from where to where. Most of them are empty in large
// parts.
#pragma once

#include <algorithm>
#include <vector>

#include "graphics/vector/PixelBox.h"

namespace qox::PDF {

class PaintedRows {
public:
  struct Part {
    int32_t begin = INT32_MAX, end = 0;
    bool IsEmpty() const noexcept { return begin >= end; }
  };

  explicit PaintedRows(int32_t height, int32_t first = 0) : m_first(first), m_rows(static_cast<size_t>(height)) {}

  void Add(int32_t y, int32_t begin, int32_t end) noexcept {
    Part& row = m_rows[static_cast<size_t>(y - m_first)];
    row = {std::min(row.begin, begin), std::max(row.end, end)};
  }
  const Part& operator[](int32_t y) const noexcept { return m_rows[static_cast<size_t>(y - m_first)]; }

  PixelBox Box() const noexcept {
    PixelBox box;
    for (int32_t y = m_first; y < m_first + static_cast<int32_t>(m_rows.size()); ++y)
      if (const Part& row = (*this)[y]; !row.IsEmpty()) box = box.United({row.begin, y, row.end - 1, y});
    return box;
  }

private:
  int32_t m_first;
  std::vector<Part> m_rows;
};

}  // namespace qox::PDF
