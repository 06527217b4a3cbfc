// How far error bars reach.
#pragma once

#include "layout/paginate/charts/data/PreparedChart.h"

namespace qox::Layout {

// `measured` are the numbers that they belong to, one for each point. Those of a deviation stand around the mean of
// all.
std::vector<ErrorSpan> FindErrorRanges(const ChartErrorBars& bars, const std::vector<PreparedPoint>& points,
                                       const std::vector<double>& measured);

}  // namespace qox::Layout
