// Where lines can't stand on a page, because something floats there. Places are seen from the corner of the page.
#pragma once

#include <set>
#include <utility>
#include <vector>

#include "layout/values/Units.h"

namespace qox::Layout {

// A part of a line that is free, from the left end of the line.
struct LineGap {
  Unit left = 0, right = kMostUnits;
  friend bool operator==(const LineGap&, const LineGap&) = default;
};

class Obstacles {
public:
  bool IsEmpty() const noexcept { return m_placed.empty() && m_known.empty(); }
  // From the left to the right; none when nothing fits there.
  std::vector<LineGap> GetGaps(Area line) const;
  // Below this at least one of those in the way of the line has ended.
  Unit GetNextEnd(Area line) const;
  // How far the area has to go down until nothing is in its way.
  Unit GetDistanceBelow(Area area) const;

  // `is_late`: text stands there already, so that the page must be made again.
  // The outline, if there is one, lies in the area; its sides keep as far from text as the area's do from it.
  void Add(uint64_t serial, Area area, bool is_late, std::vector<Vec> outline = {}, bool stays_in_cell = false) {
    m_placed.push_back({serial, m_cell, area, is_late, stays_in_cell, std::move(outline)});
  }
  // What floats in a cell is only in the way of the lines there. 0: outside of tables. Returns the one before.
  uint64_t EnterCell(uint64_t serial) { return std::exchange(m_cell, serial); }
  Unit GetEndInCell() const;  // of what must not hang out of it
  size_t GetSize() const noexcept { return m_placed.size(); }
  void CutTo(size_t size) { m_placed.resize(size); }

  // When a page is made again, the first one that was placed late stands there from the beginning, with those before
  // it. The others find their places anew, as their paragraphs may move. Lines around it may push its own paragraph off
  // the page, which then waits for the next one, as there would be nothing for them to go around.
  bool IsSettled() const;
  void KeepForNextTry();
  void ForgetKnown() { m_known.clear(); }
  const Area* FindKnown(uint64_t serial) const;
  bool MustWait(uint64_t serial) const { return m_waiting.contains(serial); }
  void Clear();

private:
  struct Obstacle {
    uint64_t serial = 0, cell = 0;
    Area area{};
    bool is_late = false, stays_in_cell = false;
    std::vector<Vec> outline{};

    Area GetPartBeside(Area line) const;  // without a width where the line is free
  };
  bool IsPlaced(const Obstacle& one) const;
  template <class Visit>
  void VisitInWay(Area line, const Visit& visit) const;

  std::vector<Obstacle> m_placed, m_known;
  std::set<uint64_t> m_waiting;
  uint64_t m_cell = 0;
};

}  // namespace qox::Layout
