// Columns and bars.
#pragma once

#include "layout/drawing/Drawing.h"
#include "layout/paginate/charts/axis/SeriesPlaces.h"

namespace qox::Layout {

// Lines that join boxes need stacking; `places` must be made for the same series.
void DrawBoxes(Drawing& drawing, const PreparedChart& chart, const PreparedSeries& series, const SeriesPlaces& places);

}  // namespace qox::Layout
