// A chart on the page: title, legend and plot share its room, and each gets what the others leave.
#pragma once

#include "layout/paginate/core/PaginationRun.h"

namespace qox::Layout {

class Chart;

// Draws the chart with its upper left corner at the pen.
void DrawChart(PaginationRun& run, const Chart& chart, Vec size);

}  // namespace qox::Layout
