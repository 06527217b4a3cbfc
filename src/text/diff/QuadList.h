// The places of millions of letters. Upright ones, which are nearly all, take 16 bytes each.
#pragma once

#include <array>
#include <unordered_map>
#include <vector>

#include "graphics/vector/Quad.h"

namespace qox::PDF::Text {

// Keeps quads by index. Append stores the box of each one as four floats and, for a quad whose
// corners don't run plainly from left to right and upwards, the full quad too; Get looks for that
// one first.
class QuadList {
public:
  void Append(const Quad& quad) {
    // The key is the index the box is about to get, so this comes before push_back.
    if (!IsFromLeft(quad)) m_turned.emplace(m_boxes.size(), quad);
    const Rect box = BoxOf(quad);
    m_boxes.push_back({static_cast<float>(box.x1), static_cast<float>(box.y1), static_cast<float>(box.x2),
                       static_cast<float>(box.y2)});
  }
  Quad Get(size_t i) const {
    if (const auto turned = m_turned.find(i); turned != m_turned.end()) return turned->second;
    const auto [x1, y1, x2, y2] = m_boxes[i];
    return {{{x1, y1}, {x2, y1}, {x2, y2}, {x1, y2}}};
  }

private:
  static bool IsFromLeft(const Quad& q) noexcept {
    return q[0].y == q[1].y && q[1].x == q[2].x && q[2].y == q[3].y && q[3].x == q[0].x && q[0].x <= q[1].x &&
           q[1].y <= q[2].y;
  }

  std::vector<std::array<float, 4>> m_boxes;
  std::unordered_map<size_t, Quad> m_turned;
};

}  // namespace qox::PDF::Text
