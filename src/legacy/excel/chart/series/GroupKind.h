// How the series of a group are drawn, and what holds for all of them.
//
//   bars        16 bits overlap, gap, flags: 0 they lie, 1 on each other, 2 up to 100 %. Lines and areas: flags: 0, 1
//   pie         16 bits first angle, hole in percent. Two pies: 8 bits kind: 2 bars; 8 bits automatic, 16 bits
//               division, its place, its percentage, size of the second, gap; a limit as a double
//   points      16 bits size of bubbles in percent, 16 bits what it means, flags: 0 bubbles, 1 also negative ones
#pragma once

#include "io/schema/Tree.h"
#include "legacy/excel/chart/ChartRecord.h"

namespace qox::Legacy {

struct GroupKind {
  const ChartRecord* record = nullptr;  // null: nobody knows it
  XML::Name name{};
  enum Look : uint8_t { e_areas, e_lines, e_pie } look = e_areas;
  bool has_points = false;  // with two numbers each
  bool has_bubbles = false;
};

GroupKind FindGroupKind(const ChartRecord& group);
void PutGroupSettings(XML::Tree& tree, const XML::Node& node, const ChartRecord& group, const GroupKind& kind);

}  // namespace qox::Legacy
