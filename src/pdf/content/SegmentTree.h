// Finds the nearest of many segments. A segment whose ends are equal is a point.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "base/values/Point.h"

namespace qox::PDF {

class SegmentTree {
public:
  struct Segment {
    int32_t x1, y1, x2, y2;
    friend auto operator<=>(const Segment&, const Segment&) = default;
  };

  SegmentTree() = default;
  explicit SegmentTree(std::vector<Segment> segments);

  bool IsEmpty() const noexcept { return m_segments.empty(); }
  const std::vector<Segment>& GetSegments() const noexcept { return m_segments; }  // in an order of the tree's own
  std::optional<Point> FindNearest(Point to) const;  // the nearest place on any segment; none in an empty tree

  // Calls back for the index of each segment that may meet the given one, until that returns false.
  template <class Callback>
  void ForEachNear(const Segment& segment, Callback&& callback) const {
    const Box box = GetBox(segment);
    for (size_t i = 0; i < m_nodes.size();) {
      const Node& node = m_nodes[i];
      if (!node.box.Meets(box)) {
        i = node.next;
        continue;
      }
      if (node.next == i + 1)
        for (uint32_t s = node.begin; s < node.end; ++s)
          if (GetBox(m_segments[s]).Meets(box) && !callback(s)) return;
      ++i;
    }
  }

private:
  struct Box {
    int32_t x1, y1, x2, y2;
    bool Meets(const Box& b) const noexcept { return x1 <= b.x2 && b.x1 <= x2 && y1 <= b.y2 && b.y1 <= y2; }
    void Add(const Box& b) noexcept;
    double GetSquaredDistance(Point from) const noexcept;
  };
  // A part of the segments. Its two halves follow it, unless it is a leaf.
  struct Node {
    Box box;
    uint32_t begin, end;
    uint32_t next;  // the first node that is none of its parts
  };

  static Box GetBox(const Segment& s) noexcept;
  void AddNode(uint32_t begin, uint32_t end);

  std::vector<Segment> m_segments;
  std::vector<Node> m_nodes;
};

}  // namespace qox::PDF
