// The values of a histogram, counted in ranges.
#pragma once

#include <string>
#include <vector>

#include "layout/elements/charts/ChartModel.h"

namespace qox::Layout {

struct Bin {
  std::string name;  // its range, such as (2,4]
  uint32_t count = 0;
};
std::vector<Bin> CountBins(const ChartSeries& series);

}  // namespace qox::Layout
