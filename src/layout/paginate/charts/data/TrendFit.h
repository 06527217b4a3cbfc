// Curves that follow the points of a series, and their equations.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "base/values/Point.h"
#include "layout/elements/charts/ChartModel.h"

namespace qox::Layout {

struct TrendText {
  std::string text;
  bool is_raised = false;  // an exponent
};

struct FittedTrend {
  std::vector<Point> curve;                   // along both axes; empty where no curve fits
  std::vector<std::vector<TrendText>> lines;  // the equation and R², as far as they are wanted
};

// The points must be ascending. `begin` and `end` are those of the curve; an average goes from point to point.
FittedTrend FitTrend(const ChartTrendline& trendline, std::span<const Point> points, double begin, double end);

}  // namespace qox::Layout
