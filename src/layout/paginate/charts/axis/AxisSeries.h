// All that a chart with axes shows of its series: areas, bars, error bars, lines, markers, trendlines, and their
// labels.
#pragma once

#include "layout/paginate/charts/parts/AxisFrame.h"
#include "layout/paginate/core/PaginationRun.h"

namespace qox::Layout {

// In the plot; grid lines lie there already, the lines and labels of the axes follow.
void DrawAxisSeries(PaginationRun& run, const PreparedChart& chart, const AxisFrame& frame);
void DrawAxisLabels(PaginationRun& run, const PreparedChart& chart, const AxisFrame& frame);  // above all

}  // namespace qox::Layout
