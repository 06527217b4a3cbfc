// The nodes of a region quadtree that tells which parts of a whole-number area are covered. Those who insert and ask
// walk it themselves.
#pragma once

#include <array>
#include <cstdint>

#include "base/core/FlexVector.h"

namespace qox {

class CoverageQuadTree {
public:
  // A split node (m_is_split 1) has the indices of its quadrants, a leaf its rectangle: x, y, width, height.
  struct Node {
    uint32_t m_values[4];
    uint32_t m_is_split;
  };
  static constexpr uint32_t kNothing = 0;     // as a quadrant: not covered at all
  static constexpr uint32_t kEverything = 1;  // as a quadrant: covered completely
  static constexpr uint32_t kRoot = 2;
  static constexpr std::array<std::array<int32_t, 2>, 4> kDirections = {{{1, 0}, {0, 1}, {-1, 0}, {0, -1}}};

  CoverageQuadTree(uint32_t width, uint32_t height);
  void Reset();
  uint32_t AllocateNode();  // all zeros
  void FreeNode(uint32_t index) { m_free.push_back(index); }

  FlexVector<Node, 0> m_nodes;
  FlexVector<uint32_t, 0> m_free;
  uint32_t m_counter = 0;  // for the users
  const uint32_t m_width, m_height;
  const uint32_t m_extent_x, m_extent_y;  // the next powers of two
};

}  // namespace qox
