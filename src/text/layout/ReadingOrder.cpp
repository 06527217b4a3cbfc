#include "text/layout/ReadingOrder.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "text/layout/BlockMerger.h"

namespace qox::PDF::Text {
namespace {

// How far a block could widen before it meets others beside it
struct Room {
  double left = -std::numeric_limits<double>::infinity(), right = std::numeric_limits<double>::infinity();
};

// Lines below each other often overlap a little, with raised digits and with the tails of letters.
bool AreBeside(const Rect& a, const Rect& b) noexcept {
  return std::min(a.y2, b.y2) - std::max(a.y1, b.y1) > 0.5 * std::min(a.y2 - a.y1, b.y2 - b.y1);
}

class Columns {
public:
  explicit Columns(std::vector<Block> blocks) : m_blocks(std::move(blocks)), m_next(m_blocks.size() + 1) {
    SortTopDown(m_blocks);
    for (size_t i = 0; i < m_next.size(); ++i) m_next[i] = i;
    for (const Block& block : m_blocks) m_tallest = std::max(m_tallest, block.box.y2 - block.box.y1);
  }

  std::vector<Flow> Take() {
    std::vector<Flow> flows;
    while (Left(0) < m_blocks.size()) TakeColumn(Left(0), flows.emplace_back());
    return flows;
  }

private:
  struct Placed {
    Rect box;
    double size;
    Room room;
  };

  // The first block from there on that isn't placed yet
  size_t Left(size_t i) {
    size_t found = i;
    while (m_next[found] != found) found = m_next[found];
    while (m_next[i] != found) i = std::exchange(m_next[i], found);
    return found;
  }

  // Nothing before it reaches down to this height.
  size_t FirstAt(double y) {
    const auto place = std::partition_point(m_blocks.begin(), m_blocks.end(),
                                            [&](const Block& b) { return b.box.y2 > y + m_tallest; });
    return Left(static_cast<size_t>(place - m_blocks.begin()));
  }

  // Of all blocks in the same row, the one that is read first
  size_t FindLeftmost(size_t i) {
    size_t best = i;
    for (size_t k = Left(i + 1); k < m_blocks.size(); k = Left(k + 1)) {
      const Rect &a = m_blocks[best].box, &b = m_blocks[k].box;
      if (b.y2 <= a.y1) break;
      if (!AreBeside(a, b)) continue;
      const double near = 0.3 * std::min(m_blocks[best].size, m_blocks[k].size);
      if (b.x2 <= a.x1 || (b.x1 < a.x1 - near && std::abs(b.x2 - a.x2) > near)) best = k;
    }
    return best;
  }

  Room FindRoom(const Rect& box, double size, bool is_head) {
    Room room;
    for (size_t k = FirstAt(box.y2); k < m_blocks.size(); k = Left(k + 1)) {
      const Rect& b = m_blocks[k].box;
      if (b.y2 < box.y1) break;
      if (!AreBeside(b, box) || (is_head && b.x1 > box.x2 + 5 * size)) continue;
      if (b.x1 < box.x1) room.left = std::max(room.left, std::min(b.x2, box.x1));
      if (b.x2 > box.x2) room.right = std::min(room.right, std::max(b.x1, box.x2));
    }
    return room;
  }

  size_t FindBelow() {
    const size_t none = m_blocks.size();
    const Placed& top = m_open.back();
    for (size_t k = FirstAt(top.box.y2); k < none; k = Left(k + 1)) {
      const Rect& b = m_blocks[k].box;
      if (b.y2 < top.box.y1 - 4 * top.size) return none;
      const bool is_above = b.y1 >= top.box.y2;
      if (is_above) continue;
      if (b.x1 < top.box.x2 && b.x2 > top.box.x2 &&
          std::any_of(m_open.begin(), m_open.end(), [&b](const Placed& p) { return b.x2 > p.room.right; }))
        return none;
      if (b.x1 >= top.room.left && b.x2 <= top.room.right) return FindLeftmost(k);
    }
    return none;
  }

  void Place(size_t i, bool is_head, Flow& flow) {
    const Rect box = m_blocks[i].box;
    const double size = m_blocks[i].size;
    flow.blocks.push_back(std::move(m_blocks[i]));
    m_blocks[i].box = box;  // the order of the list stays
    m_next[i] = i + 1;
    m_open.push_back({box, size, FindRoom(box, size, is_head)});
  }

  void TakeColumn(size_t first, Flow& flow) {
    Place(FindLeftmost(first), true, flow);
    while (!m_open.empty()) {
      const size_t next = FindBelow();
      if (next == m_blocks.size()) {
        m_open.pop_back();
      } else {
        Place(next, false, flow);
      }
    }
  }

  std::vector<Block> m_blocks;
  std::vector<size_t> m_next;  // itself while it is to be placed, else a later one
  double m_tallest = 0;
  std::vector<Placed> m_open;
};

}  // namespace

std::vector<Flow> OrderBlocks(std::vector<Block> blocks, uint32_t options) {
  if (!(options & e_content_order)) return Columns(std::move(blocks)).Take();
  std::stable_sort(blocks.begin(), blocks.end(), [](const Block& a, const Block& b) { return a.first < b.first; });
  std::vector<Flow> flows(1);
  flows[0].blocks = std::move(blocks);
  return flows;
}

}  // namespace qox::PDF::Text
