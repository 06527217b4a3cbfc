// Joins the zones of one figure, which recognizers may find in pieces or twice.
#include <algorithm>
#include <cmath>

#include "text/zones/ZoneFit.h"

namespace qox::PDF::Text {
namespace {

double WidthOf(const Rect& r) noexcept { return r.x2 - r.x1; }
double HeightOf(const Rect& r) noexcept { return r.y2 - r.y1; }

bool IsNear(double a, double b, double tolerance) noexcept { return std::abs(a - b) < tolerance; }

bool StandSideBySide(const Rect& a, const Rect& b) noexcept {
  // Tolerances follow the size of the first box. If it is 200 wide and 400 high, the gap or
  // overlap must be under 2, and the lower and upper edges must agree to within 10.
  const double x = 0.01 * WidthOf(a), y = 0.025 * HeightOf(a);
  return IsNear(a.y1, b.y1, y) && IsNear(a.y2, b.y2, y) && (IsNear(a.x2, b.x1, x) || IsNear(b.x2, a.x1, x));
}

bool StandAboveEachOther(const Rect& a, const Rect& b) noexcept {
  const double x = 0.025 * WidthOf(a), y = 0.01 * HeightOf(a);
  return IsNear(a.x1, b.x1, x) && IsNear(a.x2, b.x2, x) && (IsNear(a.y1, b.y2, y) || IsNear(b.y1, a.y2, y));
}

bool AreTheSame(const Rect& a, const Rect& b) noexcept {
  if (a.ContainsRect(b) || b.ContainsRect(a)) return true;
  Rect both;
  if (!both.IntersectRect(a, b)) return false;
  // Nearly the whole of the wider width is enough alone, however little height is shared: widths
  // of 100 and 96 with 95 in common count as the same, and heights likewise. Otherwise one
  // direction must cover almost all of the smaller side and the other a good part of it.
  const auto [narrow, wide] = std::minmax({WidthOf(a), WidthOf(b)});
  const auto [low, high] = std::minmax({HeightOf(a), HeightOf(b)});
  const double width = WidthOf(both), height = HeightOf(both);
  return (width > 0.95 * narrow && height > 0.5 * low) || width > 0.9 * wide ||
         (height > 0.95 * low && width > 0.75 * narrow) || height > 0.9 * high;
}

// Each zone takes in those that belong to it, whether they come before it or behind it. A taken one has no area.
template <class Test>
void TakeIn(std::vector<Zone>& zones, Test belongs) {
  std::vector<bool> is_taken(zones.size());
  for (size_t i = 0; i < zones.size(); ++i) {
    // The zone grows during this loop, so later candidates are tested against the joined box.
    // Those already passed aren't tested again in this turn.
    for (size_t k = 0; k < zones.size() && !is_taken[i]; ++k) {
      if (k == i || is_taken[k] || !belongs(zones[i], zones[k])) continue;
      // The larger of the two gives the kind, which must be settled before the boxes are united.
      // The confidence remains that of the zone that takes in.
      if (WidthOf(zones[k].box) * HeightOf(zones[k].box) > WidthOf(zones[i].box) * HeightOf(zones[i].box))
        zones[i].kind = zones[k].kind;
      zones[i].box = Unite(zones[i].box, zones[k].box);
      is_taken[k] = true;
    }
  }
  size_t kept = 0;
  for (size_t i = 0; i < zones.size(); ++i) {
    if (!is_taken[i]) zones[kept++] = zones[i];
  }
  zones.resize(kept);
}

}  // namespace

void JoinZones(std::vector<Zone>& zones) {
  // Pieces come first and must be of one kind: four quarters of a figure join into two halves side
  // by side, and these then join one above the other. Doubles come last, whatever their kinds,
  // when the boxes are complete.
  TakeIn(zones, [](const Zone& a, const Zone& b) { return a.kind == b.kind && StandSideBySide(a.box, b.box); });
  TakeIn(zones, [](const Zone& a, const Zone& b) { return a.kind == b.kind && StandAboveEachOther(a.box, b.box); });
  TakeIn(zones, [](const Zone& a, const Zone& b) { return AreTheSame(a.box, b.box); });
}

}  // namespace qox::PDF::Text
