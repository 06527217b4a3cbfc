// In which order series are drawn, and in which the legend names them.
#pragma once

#include "layout/elements/charts/ChartModel.h"

namespace qox::Layout {

// Areas lie below boxes, and these below lines. `is_legend`: names stand as the eye meets what they name, so stacks are
// named from above, where names stand one below the other.
std::vector<const ChartSeries*> OrderSeries(const ChartModel& chart, bool is_legend);

}  // namespace qox::Layout
