/*
 * Keeps the areas that floating things take on a page and tells lines which parts beside them are
 * free, or how far down they must go. The queries all go through VisitInWay, which sees what is
 * placed in this try and what is known from the one before. KeepForNextTry carries places over
 * when a page is made again.
 */
#include "layout/paginate/core/Obstacles.h"

#include <algorithm>
#include <cmath>

namespace qox::Layout {
namespace {

constexpr Unit kLeastGap = 720;  // narrower ones stay free

}  // namespace

// Beside a line, only the part of an outline counts that stands at the same height.
Area Obstacles::Obstacle::GetPartBeside(Area line) const {
  if (outline.empty()) return area;
  const Unit top = line.y, bottom = line.y + std::max(line.height, 1);
  const auto [left, right] = std::ranges::minmax(outline, {}, &Vec::x);
  // The two begin the wrong way round, so that they stay so if no edge reaches the height of the
  // line.
  Unit begin = right.x, end = left.x;
  const auto add = [&](double x) {
    begin = std::min(begin, static_cast<Unit>(std::floor(x)));
    end = std::max(end, static_cast<Unit>(std::ceil(x)));
  };
  for (size_t i = 0; i < outline.size(); ++i) {
    Vec a = outline[i], b = outline[(i + 1) % outline.size()];
    if (a.y > b.y) std::swap(a, b);
    if (b.y < top || a.y > bottom) continue;
    const auto find_x = [&](Unit y) { return a.x + double{1} * (b.x - a.x) * (y - a.y) / std::max(b.y - a.y, 1); };
    // An edge is straight, so its outermost places within the line's height are its ends or where
    // it is cut.
    add(a.y >= top ? a.x : find_x(top));
    add(b.y <= bottom ? b.x : find_x(bottom));
  }
  if (begin > end) return {};
  // The outline keeps the margins of its area: from 100 to 900 in an area from 0 to 1000, a part
  // from 300 to 500 takes 200 to 600.
  const Unit before = left.x - area.x, behind = area.x + area.width - right.x;
  return {begin - before, top, end - begin + before + behind, bottom - top};
}

bool Obstacles::IsPlaced(const Obstacle& one) const {
  return std::ranges::count(m_placed, one.serial, &Obstacle::serial) > 0;
}

template <class Visit>
void Obstacles::VisitInWay(Area line, const Visit& visit) const {
  // Areas that only touch aren't in the way, so a line may begin right where an obstacle ends.
  const auto is_in_way = [&](const Area& area) {
    return area.y < line.y + line.height && area.y + area.height > line.y && area.x < line.x + line.width &&
           area.x + area.width > line.x;
  };
  const auto visit_one = [&](const Obstacle& one) {
    const bool counts = one.cell == 0 || one.cell == m_cell;
    const Area area = counts && is_in_way(one.area) ? one.GetPartBeside(line) : Area();
    if (area.width > 0 && is_in_way(area)) visit(area, one.area);
  };
  for (const Obstacle& one : m_placed) visit_one(one);
  // Known ones count until they are placed anew, and then only by their new place.
  for (const Obstacle& one : m_known)
    if (!IsPlaced(one)) visit_one(one);
}

std::vector<LineGap> Obstacles::GetGaps(Area line) const {
  std::vector<LineGap> taken;
  VisitInWay(line, [&](const Area& area, const Area&) {
    taken.push_back({area.x - line.x, area.x + area.width - line.x});
  });
  if (taken.empty()) return {{0, line.width}};
  std::ranges::sort(taken, {}, &LineGap::left);
  // An empty piece at the end of the line closes the last gap.
  taken.push_back({line.width, line.width});
  std::vector<LineGap> gaps;
  Unit end = 0;
  for (const LineGap& one : taken) {
    if (one.left - end >= kLeastGap) gaps.push_back({end, one.left});
    // Obstacles may overlap, so a short one must not take back the end of a longer one.
    end = std::max(end, one.right);
  }
  return gaps;
}

// Along an outline it is looked for line by line, but not in more steps than these.
Unit Obstacles::GetNextEnd(Area line) const {
  constexpr Unit kMostSteps = 200;
  Unit end = kMostUnits;
  VisitInWay(line, [&](const Area& area, const Area& whole) {
    end = std::min(end, std::max(area.y + area.height, line.y + whole.height / kMostSteps));
  });
  return end;
}

Unit Obstacles::GetDistanceBelow(Area area) const {
  const Unit top = area.y;
  // Each round passes the nearest end, until nothing is in the way and kMostUnits comes back.
  for (Unit end; (end = GetNextEnd(area)) != kMostUnits;) area.y = end;
  return area.y - top;
}

Unit Obstacles::GetEndInCell() const {
  Unit end = 0;
  for (const Obstacle& one : m_placed)
    if (one.stays_in_cell && one.cell == m_cell) end = std::max(end, one.area.y + one.area.height);
  return end;
}

bool Obstacles::IsSettled() const {
  return std::ranges::none_of(m_placed, &Obstacle::is_late) &&
         std::ranges::all_of(m_known, [this](const Obstacle& one) { return IsPlaced(one); });
}

void Obstacles::KeepForNextTry() {
  // Must come before m_known is replaced: those that were known but found no place in this try
  // have to wait.
  for (const Obstacle& one : m_known)
    if (!IsPlaced(one)) m_waiting.insert(one.serial);
  const auto late = std::ranges::find_if(m_placed, &Obstacle::is_late);
  m_known.assign(m_placed.begin(), late == m_placed.end() ? late : std::next(late));
}

const Area* Obstacles::FindKnown(uint64_t serial) const {
  const auto known = std::ranges::find(m_known, serial, &Obstacle::serial);
  return known != m_known.end() ? &known->area : nullptr;
}

void Obstacles::Clear() {
  m_placed.clear();
  m_known.clear();
  m_waiting.clear();
}

}  // namespace qox::Layout
