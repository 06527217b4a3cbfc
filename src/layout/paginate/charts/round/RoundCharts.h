// Charts without a plot that is a rectangle: pies, rings, sunbursts and radars, with their labels.
#pragma once

#include "layout/paginate/charts/data/PreparedChart.h"
#include "layout/paginate/core/PaginationRun.h"

namespace qox::Layout {

struct RoundRoom {
  Vec chart;  // its size
  Area area;  // what title and legend have left, from the corner of the chart, where the pen is
  bool is_stated =
      false;  // the file wants this place, so the labels stand around it, and it isn't made smaller for them
};

void DrawPie(PaginationRun& run, const PreparedChart& chart, const RoundRoom& room);  // and rings
void DrawSunburst(PaginationRun& run, const PreparedChart& chart, const RoundRoom& room);
void DrawRadar(PaginationRun& run, const PreparedChart& chart, const RoundRoom& room);

}  // namespace qox::Layout
