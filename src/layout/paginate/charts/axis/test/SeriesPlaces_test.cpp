/*
 * Checks where SeriesPlaces puts the box of the second series, for columns and bars, with overlap,
 * stacking and a reversed axis. Each case builds a model, prepares the chart from it, makes one
 * scale per axis and compares end, base and width to within one unit.
 */
#include "layout/paginate/charts/axis/SeriesPlaces.h"

#include <gtest/gtest.h>

namespace qox::Layout {
namespace {

using Kind = ChartSeries::Kind;
using Stacking = ChartSeries::Stacking;

// Two series with the values 5 and -5 in one category, in a plot of 4000 by 4000 with numbers from -10 to 10
struct Boxes {
  // Must outlive the chart made from it, whose series point back into it.
  ChartModel model;
  Boxes(Kind kind, Stacking stacking) {
    model.axes.resize(2), model.series.resize(2);
    model.axes[0].id = 1, model.axes[0].has_categories = true, model.axes[0].gap = 100;
    model.axes[1].id = 2, model.axes[1].least = -10, model.axes[1].most = 10;
    for (ChartSeries& series : model.series) {
      series.kind = kind, series.stacking = stacking, series.names_axis = 1, series.values_axis = 2;
      series.values = {{0, &series == &model.series[0] ? 5.0 : -5.0}};
    }
  }
};

// With two boxes side by side and a gap of 100 percent, the band of 4000 holds three widths, so
// each is 1333, and the second middle lies half a width past 2000, at 2667. A full overlap or a
// stack leaves one box and the gap, so 2000. The value -5 is a quarter up the scale, at y 3000 for
// columns and x 1000 for bars.
TEST(SeriesPlaces, PutsBoxesBesideEachOther) {
  const struct {
    Kind kind;
    Stacking stacking;
    double overlap;
    bool is_reversed;
    Point end, base;  // of the second series
    double width;
  } kCases[] = {
      {Kind::columns, Stacking::none, 0, false, {2667, 3000}, {2667, 2000}, 1333},
      {Kind::columns, Stacking::none, 100, false, {2000, 3000}, {2000, 2000}, 2000},
      {Kind::columns, Stacking::none, 0, true, {1333, 3000}, {1333, 2000}, 1333},
      {Kind::columns, Stacking::sums, 0, false, {2000, 3000}, {2000, 2000}, 2000},
      {Kind::bars, Stacking::none, 0, false, {1000, 1333}, {2000, 1333}, 1333},  // the first one lies below
      {Kind::bars, Stacking::none, 0, true, {1000, 2667}, {2000, 2667}, 1333},
  };
  for (const auto& one : kCases) {
    Boxes boxes(one.kind, one.stacking);
    boxes.model.axes[0].overlap = one.overlap, boxes.model.axes[0].is_reversed = one.is_reversed;
    const PreparedChart chart(boxes.model);
    AxisFrame frame;
    frame.plot = {0, 0, 4000, 4000};
    // The scales must follow the order of the axes, as a series finds both by one index.
    for (const PreparedAxis& axis : chart.axes) frame.scales.emplace_back(axis, 4000, 400);
    // Found by its model, so the test does not rest on the order of the prepared series.
    const auto second = std::ranges::find(chart.series, &boxes.model.series[1], &PreparedSeries::model);
    const SeriesPlaces places(chart, *second, frame);
    const Point end = places.FindEnd(second->points[0]), base = places.FindBase(second->points[0]);
    // Names the index of the case when a check fails.
    SCOPED_TRACE(&one - kCases);
    EXPECT_NEAR(end.x, one.end.x, 1);
    EXPECT_NEAR(end.y, one.end.y, 1);
    EXPECT_NEAR(base.x, one.base.x, 1);
    EXPECT_NEAR(base.y, one.base.y, 1);
    EXPECT_NEAR(places.GetBoxWidth(), one.width, 1);
  }
}

}  // namespace
}  // namespace qox::Layout
