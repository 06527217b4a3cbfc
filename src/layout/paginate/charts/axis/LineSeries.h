// Lines and areas through the points of a series, and the markers on these, such as bubbles.
#pragma once

#include "layout/drawing/Drawing.h"
#include "layout/paginate/charts/axis/SeriesPlaces.h"

namespace qox::Layout {

void DrawArea(Drawing& drawing, const PreparedSeries& series, const SeriesPlaces& places);
void DrawLines(Drawing& drawing, const PreparedSeries& series, const SeriesPlaces& places);
// `plot` counts for the size of bubbles.
void DrawMarkers(Drawing& drawing, const PreparedChart& chart, const PreparedSeries& series, const SeriesPlaces& places,
                 Area plot);

// As the point has it, or its series, in colours that can be seen
ChartMarker FindMarker(const ChartSeries& series, uint32_t point);
// How large the marker of a point is, with its sign: a negative bubble may be shown.
Unit GetMarkerSize(const PreparedChart& chart, const ChartSeries& series, uint32_t point, Area plot);

}  // namespace qox::Layout
