// Charts without a plot that is a rectangle: pies, rings, sunbursts and radars, with their labels.
#pragma once

#include "layout/paginate/charts/data/PreparedChart.h"
#include "layout/paginate/core/PaginationRun.h"

namespace qox::Layout {

// `room` is what title and legend have left, from the corner of the chart, where the pen is. `is_stated`: the file
// wants this place, so the labels stand where they can, and the chart isn't made smaller for them.
void DrawPie(PaginationRun& run, const PreparedChart& chart, Area room, bool is_stated);  // and rings
void DrawSunburst(PaginationRun& run, const PreparedChart& chart, Area room, bool is_stated);
void DrawRadar(PaginationRun& run, const PreparedChart& chart, Area room, bool is_stated);

}  // namespace qox::Layout
