/*
 * Places the labels of pies and rings, whose texts are measured once with long and once with short
 * lines. The constructor makes them from the slices and keeps pointers to these, so the rings have
 * to outlive the labels. FindRadius tries radii by running Arrange and rating the outcome with
 * GetExcess, and leaves the labels as the last try put them. So Arrange has to run again for the
 * radius in use, followed by KeepInside and Draw.
 */
#include "layout/paginate/charts/round/PieLabels.h"

#include "layout/paginate/charts/data/LabelText.h"
#include "layout/paginate/charts/round/Circle.h"

namespace qox::Layout {

namespace {

using Place = ChartLabels::Place;

constexpr double kGap = 80;          // between a label and the pie
constexpr size_t kMostLabels = 500;  // nobody could read more

// The place is relative to the middle of the pie. Measuring the angle from the middle of the slice
// avoids trouble at 360: in a slice from 350 to 370, a place at 5 degrees is 5 away from the
// middle, within the half of 10.
bool IsInSector(Point place, double inner, double outer, const PieSlice& slice) {
  const double distance = Length(place);
  if (distance > outer || distance < inner) return false;
  if (slice.sweep > 359.99) return true;
  const Point middle = GetDirection(slice.begin + slice.sweep / 2);
  const double half = slice.sweep / 2 * std::numbers::pi / 180;
  return std::abs(std::atan2(Cross(middle, place), Dot(middle, place))) <= half;
}

Area GetArea(Point middle, Vec size) {
  return {static_cast<Unit>(middle.x) - size.x / 2, static_cast<Unit>(middle.y) - size.y / 2, size.x, size.y};
}

// Boxes that only share an edge don't meet.
bool Meet(Area one, Area other) {
  return one.x < other.x + other.width && other.x < one.x + one.width && one.y < other.y + other.height &&
         other.y < one.y + one.height;
}

}  // namespace

PieLabels::PieLabels(PaginationRun& run, const PreparedChart& chart, const std::vector<PieRing>& rings, Vec chart_size)
    : m_chart_size(chart_size) {
  for (const PieRing& ring : rings) {
    const ChartSeries& series = *ring.series->model;
    for (const PieSlice& slice : ring.slices) {
      const ChartLabels* look = m_labels.size() < kMostLabels ? FindLabels(series, slice.point) : nullptr;
      if (!look) continue;
      const std::string category =
          look->shows_category ? chart.ShowCategory(chart.axes[ring.series->along], slice.point) : std::string();
      const std::string text =
          ComposeLabelText(*look, series, category, slice.value, {slice.percent, slice.whole_percent});
      if (text.empty()) continue;
      Label label{.text = DataLabel(run, chart.model, *look, text, chart_size.x / 4),
                  .ring = &ring,
                  .slice = &slice,
                  .place = series.kind == ChartSeries::Kind::ring ? Place::middle : look->place,
                  .flat = {},
                  .narrow = {}};
      // The file's own offset or corner decides about such a label, so DoMeet, Spread, GetExcess
      // and KeepInside pass it over.
      label.is_moved = look->offset != Vec{} || !look->corner.IsOpen();
      label.flat = label.text.GetSize();
      // The text stays at its short lines from here on, which is why Draw fits it again.
      label.text.Fit(label.text.GetWidestWord());
      label.narrow = label.text.GetSize();
      m_labels.push_back(std::move(label));
    }
  }
}

// With a radius of 2000, no hole and a box 600 wide at 90 degrees, the box's middle is 2000 - 80 -
// 300 = 1620 out for inner_end, 80 + 300 = 380 for inner_base and 1000 otherwise.
void PieLabels::PlaceInside(Label& label, Point middle, double radius) const {
  const double inner = label.ring->inner * radius, outer = label.ring->outer * radius, angle = label.GetAngle();
  const Point out = GetDirection(angle), to_box = GetWayToBox(label.GetSize(), angle);
  const Point pulled = out * (label.slice->pulled_out * outer);
  if (label.slice->sweep > 359.99 && inner == 0)
    label.middle = middle;
  else if (label.place == Place::inner_end)
    label.middle = middle + pulled + out * (outer - kGap) - to_box;
  else if (label.place == Place::inner_base)
    label.middle = middle + pulled + out * (inner + kGap) + to_box;
  else
    label.middle = middle + pulled + out * ((inner + outer) / 2);
}

// As far outside as its corners have room there
bool PieLabels::FindRoomInside(Label& label, Point middle, double radius) const {
  constexpr int kTries = 24;
  const double inner = label.ring->inner * radius, outer = label.ring->outer * radius;
  const Point out = GetDirection(label.GetAngle());
  // Long lines are tried at all places before short ones at any.
  for (const bool is_narrow : {false, true}) {
    label.is_narrow = is_narrow;
    const Vec size = label.GetSize();
    const double x = size.x / 2.0 + kGap / 2, y = size.y / 2.0;
    for (int i = 1; i < kTries; ++i) {
      // The 23 places go inwards in steps of 1/24 of the ring's width: 2300, 2200 and so on down
      // to 100 for a pie with a radius of 2400. The test is made for the slice before it is pulled
      // out; the shift is added after.
      const Point place = out * (outer - (outer - inner) * i / kTries);
      const auto has_room = [&](Point corner) { return IsInSector(place + corner, inner, outer, *label.slice); };
      if (!has_room({x, y}) || !has_room({-x, y}) || !has_room({x, -y}) || !has_room({-x, -y})) continue;
      label.middle = middle + place + out * (label.slice->pulled_out * outer);
      return true;
    }
  }
  label.is_narrow = false;
  return false;
}

void PieLabels::PlaceBeside(Label& label, Point middle, double radius) const {
  const double distance = radius * (1 + label.slice->pulled_out) + kGap;
  const Point out = GetDirection(label.GetAngle());
  label.is_beside = true, label.is_narrow = m_are_narrow;
  const Vec size = label.GetSize();
  Point way = out * distance + GetWayToBox(size, label.GetAngle());
  for (int i = 0; i < 8; ++i) {  // a corner may still lie in the pie
    // The point of the box that is nearest to the pie's middle. For a box of 600 by 200 at 45
    // degrees and a distance of 1080, it is only about 949 away, so the box moves out by 131. A
    // step can't overshoot, as the point gains at most what the box moves.
    const Point nearest{std::max(std::abs(way.x) - size.x / 2.0, 0.0), std::max(std::abs(way.y) - size.y / 2.0, 0.0)};
    way = way + out * std::max(distance - Length(nearest), 0.0);
  }
  label.middle = middle + way;
}

void PieLabels::Arrange(Point middle, double radius, Area room) {
  for (Label& label : m_labels) {
    // FindRadius calls this many times, so nothing may remain of an earlier try.
    label.is_beside = label.is_narrow = label.is_hidden = false;
    const bool may_choose = label.place == Place::usual || label.place == Place::best;
    const bool is_whole = label.slice->sweep > 359.99;
    // A fixed place is kept even where the label has no room. Only usual and best look for room in
    // the slice first, and a whole circle has its label inside unless outer_end is asked for.
    if (label.place == Place::outer_end || (may_choose && !is_whole && label.is_moved))
      PlaceBeside(label, middle, radius);
    else if (!may_choose || is_whole)
      PlaceInside(label, middle, radius);
    else if (!FindRoomInside(label, middle, radius))
      PlaceBeside(label, middle, radius);
  }
  if (!DoMeet()) return;
  for (const bool is_right : {false, true}) Spread(is_right, middle, radius, room);
}

// Only neighbours can.
bool PieLabels::DoMeet() const {
  std::vector<const Label*> beside;
  for (const Label& label : m_labels)
    if (label.is_beside && !label.is_moved) beside.push_back(&label);
  for (size_t i = 0; i < beside.size() && beside.size() > 1; ++i) {
    // The labels are in the order of the slices, and the remainder compares the last with the
    // first, which are neighbours around the circle.
    const Label &one = *beside[i], &next = *beside[(i + 1) % beside.size()];
    if (Meet(GetArea(one.middle, one.GetSize()), GetArea(next.middle, next.GetSize()))) return true;
  }
  return false;
}

// One below the other, as near to their slices as they can be. Where there are too many, those of the least slices are
// left out.
void PieLabels::Spread(bool is_right, Point middle, double radius, Area room) {
  std::vector<Label*> side;
  double height = 0;
  for (Label& label : m_labels)
    if (label.is_beside && !label.is_moved && (GetDirection(label.GetAngle()).x >= 0) == is_right)
      side.push_back(&label), height += label.GetSize().y;
  // The smallest slices come first, so they are hidden first. Four labels 300 high in a room of
  // 1000 lose one.
  std::ranges::sort(side, {}, [](const Label* label) { return label->slice->sweep; });
  while (height > room.height && !side.empty()) {
    side.front()->is_hidden = true;
    height -= side.front()->GetSize().y;
    side.erase(side.begin());
  }
  std::ranges::sort(side, {}, [](const Label* label) { return GetDirection(label->GetAngle()).y; });
  // The first pass pushes labels down off each other, the second pushes them up from the lower
  // edge. In a room from 0 to 1000, labels 300 high at 100, 700 and 900 go to 150, 700 and 1000,
  // then to 150, 550 and 850. As their heights fit together, the second pass can't push one out
  // above.
  double least = room.y;
  for (Label* label : side) {
    const double half = label->GetSize().y / 2.0;
    label->middle.y = std::max(label->middle.y, least + half);
    least = label->middle.y + half;
  }
  double most = room.y + room.height;
  for (size_t i = side.size(); i-- > 0;) {
    const double half = side[i]->GetSize().y / 2.0;
    side[i]->middle.y = std::min(side[i]->middle.y, most - half);
    most = side[i]->middle.y - half;
  }
  for (Label* label : side) {
    const double reach = radius * (1 + label->slice->pulled_out) + kGap;
    const double away = std::max(std::abs(label->middle.y - middle.y) - label->GetSize().y / 2.0, 0.0);
    // Half the width of the circle at the label's height: a reach of 1000 and 600 away give 800.
    // Above or below the circle the label moves in to the middle line.
    const double edge = away < reach ? std::sqrt(reach * reach - away * away) : 0;
    const double x = edge + label->GetSize().x / 2.0;
    label->middle.x = middle.x + (is_right ? x : -x);
  }
}

double PieLabels::GetExcess(Area room) const {
  constexpr double kHidden = 1e5;  // worse than any that reaches too far
  double excess = 0, farthest = 0;
  for (const Label& label : m_labels) {
    if (label.is_hidden) excess += kHidden;
    if (!label.is_beside || label.is_moved || label.is_hidden) continue;
    const Area area = GetArea(label.middle, label.GetSize());
    // Of all overhangs only the largest counts, so one label 150 outside is as bad as five.
    for (const Unit side : {room.x - area.x, room.y - area.y, area.x + area.width - room.x - room.width,
                            area.y + area.height - room.y - room.height})
      farthest = std::max(farthest, double(side));
  }
  return excess + farthest;
}

double PieLabels::FindRadius(Point middle, Area room, double most) {
  struct Try {
    double from, to;  // parts of the largest pie
    bool are_narrow;
  };
  // Rather than a small pie, labels get short lines.
  constexpr Try kTries[] = {{1, 0.6, false}, {1, 0.4, true}, {0.6, 0.4, false}};
  constexpr double kStep = 0.04;
  double best = most, least_excess = INFINITY;
  bool is_best_narrow = false;
  // Tries stop once the excess is 1 or less. A later one has to be better by more than 1, so among
  // equals the earlier wins, which is the larger pie within a pass.
  for (const Try& one : kTries)
    for (double part = one.from; part > one.to && least_excess > 1; part -= kStep) {
      m_are_narrow = one.are_narrow;
      Arrange(middle, most * part, room);
      const double excess = GetExcess(room);
      if (excess < least_excess - 1) least_excess = excess, best = most * part, is_best_narrow = one.are_narrow;
    }
  // Arrange reads this when it runs again for the chosen radius.
  m_are_narrow = is_best_narrow;
  return best;
}

// It is better to hide a part of the pie than the legend.
void PieLabels::KeepInside(Area room) {
  const auto keep = [](double place, double half, double begin, double length) {
    // The lower limit is applied last, so a label larger than the room keeps its left or upper
    // edge inside. In a room from 0 to 1000, half a size of 300 moves 900 to 700, but half a size
    // of 600 gives 600.
    return std::max(std::min(place, begin + length - half), begin + half);
  };
  for (Label& label : m_labels) {
    if (!label.is_beside || label.is_moved) continue;
    const Vec size = label.GetSize();
    label.middle = {keep(label.middle.x, size.x / 2.0, room.x, room.width),
                    keep(label.middle.y, size.y / 2.0, room.y, room.height)};
  }
}

void PieLabels::Draw(Drawing& drawing) const {
  for (const Label& label : m_labels) {
    if (label.is_hidden) continue;
    // A copy, as fitting changes the text and the label has to stay as it is.
    DataLabel text = label.text;
    text.Fit(label.is_narrow ? text.GetWidestWord() : label.flat.x);
    text.Draw(drawing, text.Place(label.middle, m_chart_size));
  }
}

}  // namespace qox::Layout
