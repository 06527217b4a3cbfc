/*
 * Answers where a line can stand among the areas that boxes take. There are two lists, the boxes
 * placed and those known, and VisitInWay joins them so that no box with the same serial is met in
 * both. Gaps beside the boxes and the next end below them are both found through it.
 */
#include "layout/paginate/floats/Obstacles.h"

#include <algorithm>

namespace qox::Layout {
namespace {

constexpr Unit kLeastGap = 720;  // narrower ones stay free

}  // namespace

template <class Visit>
void Obstacles::VisitInWay(Area line, const Visit& visit) const {
  const auto is_in_way = [&](const Area& area) {
    // Areas that only touch the line aren't in its way: a box that ends at 260 leaves a line from
    // 260 on alone.
    return area.y < line.y + line.height && area.y + area.height > line.y && area.x < line.x + line.width &&
           area.x + area.width > line.x;
  };
  for (const Obstacle& one : m_placed)
    if (is_in_way(one.area)) visit(one.area);
  // The area of a placed box goes before the known one, which may differ.
  for (const Obstacle& one : m_known)
    if (is_in_way(one.area) && !std::ranges::count(m_placed, one.serial, &Obstacle::serial)) visit(one.area);
}

std::vector<LineGap> Obstacles::GetGaps(Area line) const {
  std::vector<LineGap> taken;
  VisitInWay(line, [&](const Area& area) { taken.push_back({area.x - line.x, area.x + area.width - line.x}); });
  if (taken.empty()) return {{0, line.width}};
  std::ranges::sort(taken, {}, &LineGap::left);
  // An empty stretch at the end of the line closes the last gap. With 1000 to 2000 taken out of
  // 3200, the gaps are 0 to 1000 and 2000 to 3200.
  taken.push_back({line.width, line.width});
  std::vector<LineGap> gaps;
  Unit end = 0;
  for (const LineGap& one : taken) {
    if (one.left - end >= kLeastGap) gaps.push_back({end, one.left});
    // A box may end before an earlier one does, so the end never goes back.
    end = std::max(end, one.right);
  }
  return gaps;
}

Unit Obstacles::GetNextEnd(Area line) const {
  // This stays the result when nothing is in the way.
  Unit end = kMostUnits;
  VisitInWay(line, [&](const Area& area) { end = std::min(end, area.y + area.height); });
  return end;
}

bool Obstacles::HasLateOnes() const { return std::ranges::count(m_placed, true, &Obstacle::is_late) > 0; }

const Area* Obstacles::FindKnown(uint64_t serial) const {
  const auto known = std::ranges::find(m_known, serial, &Obstacle::serial);
  return known != m_known.end() ? &known->area : nullptr;
}

void Obstacles::Clear() {
  m_placed.clear();
  m_known.clear();
}

}  // namespace qox::Layout
