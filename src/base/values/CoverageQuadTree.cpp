#include "base/values/CoverageQuadTree.h"

#include <bit>

namespace qox {

CoverageQuadTree::CoverageQuadTree(uint32_t width, uint32_t height)
    : m_width(width), m_height(height), m_extent_x(std::bit_ceil(width)), m_extent_y(std::bit_ceil(height)) {
  m_nodes.Reserve(1024);
  Reset();
}

void CoverageQuadTree::Reset() {
  m_nodes.Clear();
  m_nodes.Resize(kRoot);
  m_free.Clear();
  m_nodes[AllocateNode()].m_is_split = 1;
  m_counter = 0;
}

uint32_t CoverageQuadTree::AllocateNode() {
  if (m_free.empty()) {
    m_nodes.push_back({});
    return m_nodes.size() - 1;
  }
  const uint32_t index = m_free.back();
  m_free.pop_back();
  m_nodes.At(static_cast<int32_t>(index)) = {};
  return index;
}

}  // namespace qox
