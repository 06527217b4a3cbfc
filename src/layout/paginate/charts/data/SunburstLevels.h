// The hierarchy of a sunburst: neighbours with the same name are one segment, whose parts lie in the next ring.
#pragma once

#include "layout/paginate/charts/data/PreparedChart.h"

namespace qox::Layout {

struct SunburstSegment {
  double value = 0, begin = 0;  // parts of the sum; `begin` is where it stands in the whole
  std::string name;             // empty: nothing is drawn
  uint32_t point = 0;           // its first one
  ChartFill fill;
  double sum = 0;  // of the values, as the data have them
};
// From the innermost ring outwards, in each one the greatest first. Segments have the colours of those that they belong
// to, unless the file gives their numbers others.
std::vector<std::vector<SunburstSegment>> BuildSunburstLevels(const PreparedChart& chart);

}  // namespace qox::Layout
