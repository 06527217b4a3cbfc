// Error bars, lines from the least to the greatest value of a category, and trendlines.
#pragma once

#include "layout/drawing/Drawing.h"
#include "layout/paginate/charts/axis/SeriesPlaces.h"

namespace qox::Layout {

void DrawErrorBars(Drawing& drawing, const PreparedSeries& series, const SeriesPlaces& places);
void DrawHighLow(Drawing& drawing, const PreparedChart& chart, const AxisFrame& frame);
void DrawTrendline(Drawing& drawing, const PreparedSeries& series, const SeriesPlaces& places);

}  // namespace qox::Layout
