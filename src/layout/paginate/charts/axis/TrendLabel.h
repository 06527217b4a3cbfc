// The equation of a trendline, beside its end.
#pragma once

#include "layout/paginate/charts/axis/SeriesPlaces.h"
#include "layout/paginate/core/PaginationRun.h"

namespace qox::Layout {

void DrawTrendLabel(PaginationRun& run, const PreparedChart& chart, const PreparedSeries& series,
                    const SeriesPlaces& places, Vec chart_size);

}  // namespace qox::Layout
