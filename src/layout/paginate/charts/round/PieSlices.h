// The slices of pies and rings.
#pragma once

#include "layout/drawing/Drawing.h"
#include "layout/paginate/charts/data/PreparedChart.h"

namespace qox::Layout {

struct PieSlice {
  uint32_t point = 0;
  double value = 0, begin = 0, sweep = 0;  // angles, see Circle.h
  double percent = 0, whole_percent = 0;   // the rounded ones make 100 together
  double pulled_out = 0;                   // as a part of the radius
};

struct PieRing {
  const PreparedSeries* series = nullptr;
  std::vector<PieSlice> slices;
  double inner = 0, outer = 1;  // parts of the radius
};

// `sum` is that of the whole pie.
std::vector<PieSlice> CutPie(const ChartSeries& series, const ChartNumbers& values, double first_angle, double sum);
double SumSizes(const ChartNumbers& values);

// How far the slices reach, as a part of the radius: those that are pulled out need more room.
double GetReach(const std::vector<PieRing>& rings);
void DrawSlices(Drawing& drawing, const ChartModel& chart, const std::vector<PieRing>& rings, Point middle,
                double radius);

// The last values of a pie may move to a second one. In the first one, a slice with a number behind all others stands
// for them.
struct SplitPie {
  ChartNumbers first, second;
};
SplitPie Split(const ChartSplit& split, const ChartNumbers& values);

}  // namespace qox::Layout
