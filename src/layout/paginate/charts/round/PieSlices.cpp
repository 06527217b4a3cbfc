/*
 * Turns the numbers of a series into slices and paints them. Split may first divide the numbers
 * between two pies; CutPie then gives each its angle and percentage, and GetReach tells how much
 * the radius has to shrink for slices that are pulled out. Sizes are absolute values, so a
 * negative number takes room, too.
 */
#include "layout/paginate/charts/round/PieSlices.h"

#include "layout/elements/charts/ChartColors.h"
#include "layout/paginate/charts/parts/ChartPaint.h"
#include "layout/paginate/charts/round/Circle.h"

namespace qox::Layout {

namespace {

constexpr double kMostPulledOut = 4;

double GetPulledOut(const ChartSeries& series, uint32_t point) {
  // A point's own value wins over that of the series, even if it is 0. Both are percentages,
  // limited to 400, which is four radii.
  const ChartPoint* own = FindPoint(series.own, point);
  return std::clamp(own && own->pulled_out ? *own->pulled_out : series.pulled_out, 0.0, 100 * kMostPulledOut) / 100;
}

ChartFill GetSliceFill(const ChartModel& chart, const ChartSeries& series, uint32_t point) {
  const ChartPoint* own = FindPoint(series.own, point);
  if (own && own->fill) return *own->fill;
  // A plain color of the series isn't used, as its slices would all look alike; each point gets
  // its own.
  return series.fill.gradient ? series.fill : ChartFill{GetPointColor(chart, point), {}};
}

}  // namespace

double SumSizes(const ChartNumbers& values) {
  double sum = 0;
  for (const ChartNumber& value : values) sum += std::abs(value.value);
  return sum;
}

std::vector<PieSlice> CutPie(const ChartSeries& series, const ChartNumbers& values, double first_angle, double sum) {
  std::vector<PieSlice> slices;
  const double own_sum = SumSizes(values);
  // Without a positive, finite sum there is nothing to divide by, and the pie stays empty.
  if (!(sum > 0) || !std::isfinite(sum) || own_sum == 0) return slices;
  double begin = first_angle, carried = 0;
  for (const ChartNumber& value : values) {
    PieSlice slice{.point = value.point,
                   .value = value.value,
                   .begin = begin,
                   .sweep = std::abs(value.value) / own_sum * 360,
                   .percent = value.value / sum * 100,
                   .whole_percent = 0,
                   .pulled_out = GetPulledOut(series, value.point)};
    // What rounding drops goes on to the next slice: three equal values give 33, 34 and 33, not 99
    // together.
    slice.whole_percent = std::round(slice.percent + carried);
    carried += slice.percent - slice.whole_percent;
    begin += slice.sweep;
    slices.push_back(slice);
  }
  return slices;
}

double GetReach(const std::vector<PieRing>& rings) {
  double reach = 1;
  for (const PieRing& ring : rings)
    for (const PieSlice& slice : ring.slices) reach = std::max(reach, ring.outer * (1 + slice.pulled_out));
  return reach;
}

void DrawSlices(Drawing& drawing, const ChartModel& chart, const std::vector<PieRing>& rings, Point middle,
                double radius) {
  for (const PieRing& ring : rings)
    for (const PieSlice& slice : ring.slices) {
      // An empty slice would leave its outline as a line from the middle.
      if (slice.sweep == 0) continue;
      const double outer = ring.outer * radius;
      const Point pulled = GetDirection(slice.begin + slice.sweep / 2) * (slice.pulled_out * outer);
      Shape shape = MakeSector(middle + pulled, ring.inner * radius, outer, slice.begin, slice.sweep);
      const ChartSeries& series = *ring.series->model;
      const ChartPoint* own = FindPoint(series.own, slice.point);
      SetFill(shape, GetSliceFill(chart, series, slice.point));
      SetLine(shape, own && own->line ? *own->line : series.line);
      AddShape(drawing, std::move(shape));
    }
}

SplitPie Split(const ChartSplit& split, const ChartNumbers& values) {
  using Kind = ChartSplit::Kind;
  double sum = 0, moved = 0;
  for (const ChartNumber& value : values) sum += value.value;
  const double limit = split.kind == Kind::percent ? sum * split.limit / 100 : split.limit;
  SplitPie pies;
  for (size_t i = 0; i < values.size(); ++i) {
    // With 6 values and a limit of 2, those at 4 and 5 move, as 6 - 4 = 2 is less than 3. The
    // search needs split.points in ascending order. Otherwise small values move wherever they
    // stand: a limit of 10 percent of 200 moves those below 20.
    const bool moves = split.kind == Kind::position ? double(values.size() - i) < split.limit + 1
                       : split.kind == Kind::own    ? std::ranges::binary_search(split.points, values[i].point)
                                                    : values[i].value < limit;
    (moves ? pies.second : pies.first).push_back(values[i]);
    if (moves) moved += std::abs(values[i].value);
  }
  // The new number is behind all others only if the values are in the order of their points.
  if (!pies.second.empty()) pies.first.push_back({values.back().point + 1, moved});
  return pies;
}

}  // namespace qox::Layout
