/*
 * Builds a tree of bounding boxes over line segments and searches it for the place nearest to a
 * point. AddNode reorders m_segments in place as it splits them, so that a node needs only a range
 * of them. The nodes lie in one array, depth first: the first half directly follows its parent,
 * and next leads past the whole subtree. FindNearest walks that array with a small stack and drops
 * boxes that can't beat the best place so far.
 */
#include "pdf/content/SegmentTree.h"

#include <algorithm>

namespace qox::PDF {
namespace {

constexpr uint32_t kLeafSize = 8;

// Projects the point onto the line and clamps it to the ends. For the segment (0, 0)-(10, 0) and
// the point (12, 5), t is 120 / 100 = 1.2, becomes 1 and gives (10, 0).
Point GetNearestPlace(const SegmentTree::Segment& s, Point to) {
  const double dx = double(s.x2) - s.x1, dy = double(s.y2) - s.y1;
  const double length = dx * dx + dy * dy;
  if (length == 0) return {double(s.x1), double(s.y1)};
  const double t = std::clamp(((to.x - s.x1) * dx + (to.y - s.y1) * dy) / length, 0.0, 1.0);
  return {s.x1 + t * dx, s.y1 + t * dy};
}

}  // namespace

void SegmentTree::Box::Add(const Box& b) noexcept {
  x1 = std::min(x1, b.x1);
  y1 = std::min(y1, b.y1);
  x2 = std::max(x2, b.x2);
  y2 = std::max(y2, b.y2);
}

// Zero inside the box. Outside it is a lower bound for all segments within, which is why
// FindNearest may skip the whole node.
double SegmentTree::Box::GetSquaredDistance(Point from) const noexcept {
  const double dx = std::max({x1 - from.x, 0.0, from.x - x2});
  const double dy = std::max({y1 - from.y, 0.0, from.y - y2});
  return dx * dx + dy * dy;
}

SegmentTree::Box SegmentTree::GetBox(const Segment& s) noexcept {
  return {std::min(s.x1, s.x2), std::min(s.y1, s.y2), std::max(s.x1, s.x2), std::max(s.y1, s.y2)};
}

SegmentTree::SegmentTree(std::vector<Segment> segments) : m_segments(std::move(segments)) {
  if (!m_segments.empty()) AddNode(0, static_cast<uint32_t>(m_segments.size()));
}

void SegmentTree::AddNode(uint32_t begin, uint32_t end) {
  Box box = GetBox(m_segments[begin]);
  for (uint32_t i = begin + 1; i < end; ++i) box.Add(GetBox(m_segments[i]));
  // Kept as an index, since the recursion below appends to m_nodes and may move them.
  const size_t index = m_nodes.size();
  m_nodes.push_back({box, begin, end, 0});
  if (end - begin > kLeafSize) {
    const uint32_t middle = begin + (end - begin) / 2;
    // 64 bits, as differences and sums of two int32_t can overflow. The sums compare doubled
    // centres.
    const bool is_wide = int64_t(box.x2) - box.x1 > int64_t(box.y2) - box.y1;
    std::nth_element(m_segments.begin() + begin, m_segments.begin() + middle, m_segments.begin() + end,
                     [is_wide](const Segment& a, const Segment& b) {
                       return is_wide ? int64_t(a.x1) + a.x2 < int64_t(b.x1) + b.x2
                                      : int64_t(a.y1) + a.y2 < int64_t(b.y1) + b.y2;
                     });
    AddNode(begin, middle);
    AddNode(middle, end);
  }
  // A leaf has added no nodes, so its next is index + 1; both searches know leaves by that.
  m_nodes[index].next = static_cast<uint32_t>(m_nodes.size());
}

std::optional<Point> SegmentTree::FindNearest(Point to) const {
  std::optional<Point> nearest;
  double least = 0;  // the squared distance of the nearest one
  const auto is_too_far = [&](uint32_t node) { return nearest && m_nodes[node].box.GetSquaredDistance(to) >= least; };
  uint32_t open[64];  // the halves that are still to be looked at; each level leaves one
  size_t count = 0;
  if (!m_nodes.empty()) open[count++] = 0;
  while (count > 0) {
    const uint32_t index = open[--count];
    const Node& node = m_nodes[index];
    // Tested when taken from the stack, because least may have shrunk since the node was put
    // there.
    if (is_too_far(index)) continue;
    if (node.next == index + 1) {
      for (uint32_t i = node.begin; i < node.end; ++i) {
        const Point place = GetNearestPlace(m_segments[i], to);
        const double dx = place.x - to.x, dy = place.y - to.y;
        if (nearest && dx * dx + dy * dy >= least) continue;
        nearest = place;
        least = dx * dx + dy * dy;
      }
      continue;
    }
    uint32_t near = index + 1, far = m_nodes[near].next;
    if (m_nodes[far].box.GetSquaredDistance(to) < m_nodes[near].box.GetSquaredDistance(to)) std::swap(near, far);
    // The nearer half goes on top and is searched first, so that least shrinks early and the other
    // is more often skipped.
    open[count++] = far;
    open[count++] = near;
  }
  return nearest;
}

}  // namespace qox::PDF
