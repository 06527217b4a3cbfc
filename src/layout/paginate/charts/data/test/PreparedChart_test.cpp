/*
 * Checks what becomes of a chart model when it is prepared for drawing: the order of series and
 * legend, stacked values, pieces of lines, dates, error bars, histogram bins and trendlines.
 * MakeModel gives a pair of axes and AddSeries puts values on them; a test then changes the fields
 * it is about and builds a PreparedChart. The changes must come before that, so a test that alters
 * the model again builds a new one. The last test calls the curve fitting directly.
 */
#include "layout/paginate/charts/data/PreparedChart.h"

#include <gtest/gtest.h>

namespace qox::Layout {
namespace {

using Kind = ChartSeries::Kind;
using Look = ChartSeries::Look;
using Stacking = ChartSeries::Stacking;

// Series name their axes by id, 1 and 2, while a prepared series holds indices into the axes, 0
// and 1.
ChartModel MakeModel() {
  ChartModel chart;
  chart.axes.resize(2);
  chart.axes[0].id = 1, chart.axes[0].partner = 2, chart.axes[0].has_categories = true;
  chart.axes[1].id = 2, chart.axes[1].partner = 1;
  return chart;
}

// An empty value takes a point number but adds no value: 1, 2, nothing, 4 gives values at points
// 0, 1 and 3 of four. The reference points into a vector, so it may not be used after another
// series is added.
ChartSeries& AddSeries(ChartModel& chart, std::initializer_list<std::optional<double>> values, Look look = Look::boxes,
                       Stacking stacking = Stacking::none) {
  ChartSeries& series = chart.series.emplace_back();
  series.look = look, series.stacking = stacking;
  series.names_axis = 1, series.values_axis = 2;
  // The names count from 1 in the order of the model, so a string such as "321" shows how the
  // series were reordered.
  series.name = std::to_string(chart.series.size());
  for (const auto& value : values) {
    if (value) series.values.push_back({series.points, *value});
    ++series.points;
  }
  return series;
}

// The legend holds indices into the prepared series, which have an order of their own, not into
// those of the model.
std::string GetNames(const PreparedChart& chart, bool is_legend) {
  std::string names;
  for (uint32_t i = 0; i < chart.series.size(); ++i)
    names += chart.series[is_legend ? chart.in_legend[i] : i].model->name;
  return names;
}

// What is drawn first lies below, so the filled area comes first, then the boxes, then the line.
// Series of bars come in reverse. The legend of a stack runs from the last series to the first, as
// the stack does from top to bottom, but a legend at the bottom keeps the order of the model.
TEST(PreparedChart, OrdersSeriesForTheEye) {
  ChartModel mixed = MakeModel();
  AddSeries(mixed, {1}, Look::line), AddSeries(mixed, {1}), AddSeries(mixed, {1}, Look::line).fills_area = true;
  EXPECT_EQ(GetNames(PreparedChart(mixed), false), "321");

  ChartModel bars = MakeModel();
  for (int i = 0; i < 3; ++i) AddSeries(bars, {1}).kind = Kind::bars;
  EXPECT_EQ(GetNames(PreparedChart(bars), false), "321");

  ChartModel stacked = MakeModel();
  stacked.legend.emplace();
  for (int i = 0; i < 3; ++i) AddSeries(stacked, {1}, Look::boxes, Stacking::sums);
  EXPECT_EQ(GetNames(PreparedChart(stacked), true), "321");
  stacked.legend->side = ChartLegend::Side::bottom;
  EXPECT_EQ(GetNames(PreparedChart(stacked), true), "123");
}

// Values above and below zero have separate stacks: 4 goes from 3 to 7, but 5 begins at 0 because
// the value under it is -2. For percentages the sizes are added without their signs, so the second
// category has a whole of 7 and its negative part reaches -2/7.
TEST(PreparedChart, StacksValuesOnEachOther) {
  ChartModel model = MakeModel();
  AddSeries(model, {3, -2}, Look::boxes, Stacking::sums), AddSeries(model, {4, 5}, Look::boxes, Stacking::sums);
  const PreparedChart chart(model);
  EXPECT_EQ(chart.series[1].points[0].from, 3);
  EXPECT_EQ(chart.series[1].points[0].to, 7);
  EXPECT_EQ(chart.series[1].points[1].from, 0);  // above zero, while the other one is below
  EXPECT_EQ(chart.axes[1].range.least, -2);
  EXPECT_EQ(chart.axes[1].range.most, 7);

  for (ChartSeries& series : model.series) series.stacking = Stacking::percent;
  const PreparedChart parts(model);
  EXPECT_DOUBLE_EQ(parts.axes[1].range.least, -2.0 / 7);
  EXPECT_DOUBLE_EQ(parts.axes[1].range.most, 1);
  EXPECT_EQ(parts.axes[1].format, "0%");
}

TEST(PreparedChart, KnowsWhereLinesBreak) {
  ChartModel model = MakeModel();
  AddSeries(model, {1, 2, {}, 4}, Look::line);
  // A bar in the text marks a point that begins a new piece of the line. A gap splits the line
  // before 4, a spanned blank joins 2 and 4, and the zero mode adds a point of its own.
  const auto describe = [&](ChartBlanks blanks) {
    model.blanks = blanks;
    std::string text;
    for (const PreparedPoint& point : PreparedChart(model).series[0].points)
      text += (point.begins_piece ? "|" : " ") + std::to_string(int(point.value));
    return text;
  };
  EXPECT_EQ(describe(ChartBlanks::gap), "|1 2|4");
  EXPECT_EQ(describe(ChartBlanks::spanned), "|1 2 4");
  EXPECT_EQ(describe(ChartBlanks::zero), "|1 2 0 4");
}

// The model keeps its order, so colours and labels stay with their points.
TEST(PreparedChart, SortsPointsByDate) {
  // Points 1 and 2 share a day and keep their order, before point 0 and then point 3. The days are
  // 0, 30 and 29 apart; the gap of 0 doesn't count, so the smallest is 29.
  ChartModel model = MakeModel();
  model.axes[0].has_dates = true, model.counts_from_1904 = true;
  model.axes[0].names = {{{0, "42766"}, {1, "42736"}, {2, "42736"}, {3, "42795"}}};
  AddSeries(model, {30, 10, 20, 40}, Look::line);
  const PreparedChart chart(model);
  std::string order;
  for (const PreparedPoint& point : chart.series[0].points) order += std::to_string(point.point);
  EXPECT_EQ(order, "1203");
  EXPECT_EQ(chart.axes[0].smallest_gap, 29);
  EXPECT_EQ(chart.axes[0].range.least, 42736 + kDaysTo1904);

  // One name that is no number is enough to make the whole axis one of plain categories.
  model.axes[0].names[0][1].text = "no date";
  EXPECT_FALSE(PreparedChart(model).axes[0].has_dates);
}

TEST(PreparedChart, PutsErrorBarsOnStacks) {
  using Amount = ChartErrorBars::Amount;
  using Ends = ChartErrorBars::Ends;
  // The first point of the upper series goes from 10 to 11. Ten percent is taken of its own value
  // 1, not of the stack, hence 11.1. Deviation bars stand around the mean: 1, 2 and 3 have mean 2
  // and deviation 1, which gives 1 to 3, or 11 to 13 on the stack. Standard errors stay around the
  // point. Own amounts without a plus part end at the point itself.
  const struct {
    Amount amount;
    Ends ends;
    double value, from, to;  // of the first point
  } kCases[] = {
      {Amount::fixed, Ends::both, 0.5, 10.5, 11.5}, {Amount::percent, Ends::plus, 10, 11, 11.1},
      {Amount::deviation, Ends::both, 1, 11, 13},   {Amount::standard_error, Ends::minus, 0, 11 - 1 / std::sqrt(3), 11},
      {Amount::own, Ends::both, 0, 9, 11},
  };
  for (const auto& one : kCases) {
    ChartModel model = MakeModel();
    AddSeries(model, {10, 10, 10}, Look::boxes, Stacking::sums);
    ChartSeries& series = AddSeries(model, {1, 2, 3}, Look::boxes, Stacking::sums);
    ChartErrorBars bars;
    bars.amount = one.amount, bars.ends = one.ends, bars.value = one.value, bars.minus = {{0, 2}};
    series.error_bars = {bars};
    const PreparedChart chart(model);
    const ErrorSpan span = chart.series[1].errors[0][0];
    EXPECT_DOUBLE_EQ(span.from, one.from) << int(one.amount);
    EXPECT_DOUBLE_EQ(span.to, one.to) << int(one.amount);
  }
}

TEST(PreparedChart, MissingValuesDontWidenErrorBars) {
  ChartModel model = MakeModel();
  model.blanks = ChartBlanks::zero;
  ChartErrorBars& bars = AddSeries(model, {1, {}, 3}, Look::line).error_bars.emplace_back();
  bars.amount = ChartErrorBars::Amount::deviation, bars.value = 1;
  // Only 1 and 3 count, with mean 2 and deviation √2, so the bar ends near 3.41. With the
  // filled-in zero it would end near 2.86.
  EXPECT_DOUBLE_EQ(PreparedChart(model).series[0].errors[0][0].to, 2 + std::sqrt(2));
}

// The second series moves from the hidden axis to index 1, the shown one, whose range then has to
// reach 9. As only the hidden axis was reversed, the series is mirrored to keep its direction;
// AxisFrame::Find then takes 1 minus the place.
TEST(PreparedChart, HandsSeriesOfHiddenAxesToShownOnes) {
  ChartModel model = MakeModel();
  model.axes.resize(3);
  model.axes[2].id = 3, model.axes[2].is_shown = false, model.axes[2].is_reversed = true;
  AddSeries(model, {1}), AddSeries(model, {9}).values_axis = 3;
  const PreparedChart chart(model);
  EXPECT_EQ(chart.series[1].values, 1u);
  EXPECT_TRUE(chart.series[1].is_mirrored);
  EXPECT_EQ(chart.axes[1].range.most, 9);
}

// Each bin holds its right end, and the first also its left one: 1, 2 and 3 fall into [1,3.8]. If
// bins close on the left, the last one holds both ends, so 1 and 2 share [1,2]. Underflow takes
// its own limit, while overflow takes only what lies above.
TEST(PreparedChart, CountsTheValuesOfAHistogram) {
  const struct {
    std::vector<double> values;
    ChartBins bins;
    const char* names;
  } kCases[] = {
      {{1, 2, 3, 4}, {}, "[1,3.8]=3 (3.8,6.6]=1 "},
      {{0, 1, 2},
       {.underflow = {}, .overflow = {}, .width = 1, .count = {}, .closes_right = false},
       "[0,1)=1 [1,2]=2 "},
      {{1, 3, 5, 7, 9},
       {.underflow = 2, .overflow = 8, .width = 2, .count = {}},
       "≤ 2=1 (2,4]=1 (4,6]=1 (6,8]=1 > 8=1 "},
      {{5}, {}, ""},
  };
  for (const auto& one : kCases) {
    ChartModel model = MakeModel();
    ChartSeries& series = AddSeries(model, {});
    series.kind = Kind::histogram, series.bins = one.bins;
    for (const double value : one.values) series.values.push_back({series.points++, value});
    const PreparedChart chart(model);
    std::string names;
    for (const PreparedPoint& point : chart.series[0].points)
      names += chart.ShowCategory(chart.axes[0], point.point) + "=" + std::to_string(int(point.value)) + " ";
    EXPECT_EQ(names, one.names);
  }
}

// Equations count x from 1, so 2, 4, 6 is y = 2x. With an intercept of 0 the slope is the sum of
// xy over that of x squared, 34 / 14 = 2.4286. Powers lose terms of zero, and a factor of 1 goes
// before e but stays before x.
TEST(PreparedChart, FitsTrendlines) {
  using Trend = ChartTrendline::Kind;
  const struct {
    Trend kind;
    std::vector<double> values;
    std::optional<double> intercept;
    const char* text;
  } kCases[] = {
      {Trend::linear, {2, 4, 6}, {}, "y = 2x"},
      {Trend::linear, {3, 5, 7}, 0, "y = 2.4286x"},
      {Trend::polynomial, {2, 5, 10, 17}, {}, "y = 1x^2 + 1"},
      {Trend::exponential, {2, 4, 8}, {}, "y = e^0.693x"},
      {Trend::power, {3, 12, 27}, {}, "y = 3x^2"},
      {Trend::logarithmic, {5, 5, 5}, {}, "y = 0ln(x) + 5"},
      {Trend::moving_average, {1, 3, 5}, {}, ""},
  };
  for (const auto& one : kCases) {
    ChartModel model = MakeModel();
    ChartSeries& series = AddSeries(model, {}, Look::line);
    for (const double value : one.values) series.values.push_back({series.points++, value});
    series.trendline.emplace();
    series.trendline->kind = one.kind, series.trendline->intercept = one.intercept;
    series.trendline->shows_equation = true;
    const PreparedChart chart(model);
    const FittedTrend& trend = chart.series[0].trend;
    std::string text;
    for (const auto& line : trend.lines)
      for (const TrendText& run : line) text += (run.is_raised ? "^" : "") + run.text;
    EXPECT_EQ(text, one.text);
    // On the axis categories count from 0, so the curve of three values ends at 2.
    EXPECT_EQ(trend.curve.back().x, double(one.values.size() - 1));
  }
}

// The chart has six categories, but the curve stops at the third point of its series. Stated text
// replaces the equation and is split at its line break.
TEST(PreparedChart, TrendlinesEndWithTheirSeries) {
  ChartModel model = MakeModel();
  AddSeries(model, {1, 2, 3, 4, 5, 6});
  ChartTrendline& trendline = AddSeries(model, {1, 10, 100}).trendline.Own();
  trendline.shows_equation = true, trendline.text = "Own\nwords";
  const PreparedChart chart(model);
  EXPECT_EQ(chart.series[1].trend.curve.back().x, 2);
  ASSERT_EQ(chart.series[1].trend.lines.size(), 2u);
  EXPECT_EQ(chart.series[1].trend.lines[1][0].text, "words");

  // The values grow tenfold with each step, so a thousand steps further they are far beyond the
  // largest double, about 1.8e308.
  trendline.kind = ChartTrendline::Kind::exponential, trendline.forward = 1000;  // to values that no number holds
  EXPECT_TRUE(PreparedChart(model).series[1].trend.lines.empty()) << "no label without a line";
}

// A parabola over twenty days of this century: its points are too far from zero for powers of x.
TEST(PreparedChart, FitsCurvesOverDays) {
  // Near 45000 the fourth power of x is about 4e18, far more than the 2^53 up to which a double
  // holds each whole number. The parabola has its lowest point at day 45007, and the curve must
  // meet it within 1e-6.
  ChartTrendline trendline;
  trendline.kind = ChartTrendline::Kind::polynomial;
  std::vector<Point> points;
  for (int i = 0; i < 20; ++i) points.push_back({45000. + i, double((i - 7) * (i - 7))});
  const FittedTrend trend = FitTrend(trendline, points, 45000, 45019);
  for (const Point point : trend.curve) EXPECT_NEAR(point.y, (point.x - 45007) * (point.x - 45007), 1e-6);
}

}  // namespace
}  // namespace qox::Layout
