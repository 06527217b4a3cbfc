// The plot of a chart with axes, once all labels around it have found their room.
#pragma once

#include "layout/paginate/charts/data/AxisScale.h"

namespace qox::Layout {

struct AxisFrame {
  Vec size;                       // of the chart
  Area plot;                      // from its corner, where the pen is
  std::vector<AxisScale> scales;  // in the order of PreparedChart::axes

  // Where a value along both axes of a series stands on the chart, in units.
  Point Find(const PreparedSeries& series, const PreparedChart& chart, double along, double value) const {
    const double first = scales[series.along].GetPlace(along), place = scales[series.values].GetPlace(value);
    const double second = series.is_mirrored ? 1 - place : place;
    return chart.axes[series.along].is_upright ? Find({second, first}) : Find({first, second});
  }
  Point Find(Point parts) const { return {plot.x + parts.x * plot.width, plot.y + parts.y * plot.height}; }
};

}  // namespace qox::Layout
