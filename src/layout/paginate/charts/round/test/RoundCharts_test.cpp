/*
 * Checks the numbers behind round charts without drawing any: how a pie is cut into slices, how
 * values move to a second pie, and how the segments of a sunburst are grouped. Each test runs
 * through a table of cases and compares short texts made from the results.
 */
#include <gtest/gtest.h>

#include "layout/paginate/charts/data/SunburstLevels.h"
#include "layout/paginate/charts/round/PieSlices.h"

namespace qox::Layout {
namespace {

// The points are numbered by their places from 0, as the size is read before the number is added.
ChartNumbers Number(std::initializer_list<double> values) {
  ChartNumbers numbers;
  for (const double value : values) numbers.push_back({static_cast<uint32_t>(numbers.size()), value});
  return numbers;
}

std::string Describe(const ChartNumbers& numbers) {
  std::string text;
  for (const ChartNumber& number : numbers)
    text += std::to_string(number.point) + "=" + std::to_string(int(number.value)) + " ";
  return text;
}

TEST(RoundCharts, SharesOfAPieMakeAHundred) {
  const struct {
    std::initializer_list<double> values;
    const char* percents;
  } kCases[] = {{{1, 1, 1}, "33 34 33 "}, {{1, 2, 3, 4, 5, 6}, "5 9 15 19 23 29 "}, {{0, 0}, ""}, {{-1, 1}, "-50 50 "}};
  // Whole percents are differences of rounded running sums: three equal values end at 33, 67 and
  // 100, which gives 33, 34 and 33. A negative value takes a slice by its size and keeps its sign
  // in the percent.
  for (const auto& one : kCases) {
    const ChartNumbers values = Number(one.values);
    std::string percents;
    double end = 90;
    for (const PieSlice& slice : CutPie({}, values, 90, SumSizes(values))) {
      percents += std::to_string(int(slice.whole_percent)) + " ";
      // Each slice has to begin where the one before ended, the first at the 90 that is passed in.
      EXPECT_NEAR(slice.begin, end, 1e-9);
      end = slice.begin + slice.sweep;
    }
    EXPECT_EQ(percents, one.percents);
    // Values that are all zero give no slices, so there is no full turn from 90 to 450 to check.
    if (!percents.empty()) {
      EXPECT_NEAR(end, 450, 1e-9);
    }
  }
}

TEST(RoundCharts, MovesTheLastValuesToASecondPie) {
  using Kind = ChartSplit::Kind;
  const struct {
    Kind kind;
    double limit;
    const char *first, *second;
  } kCases[] = {
      {Kind::percent, 10, "0=50 1=30 2=15 4=5 ", "3=5 "},    {Kind::value, 20, "0=50 1=30 4=20 ", "2=15 3=5 "},
      {Kind::position, 1.5, "0=50 1=30 4=20 ", "2=15 3=5 "}, {Kind::position, 9, "4=100 ", "0=50 1=30 2=15 3=5 "},
      {Kind::own, 0, "0=50 2=15 3=5 4=30 ", "1=30 "},        {Kind::value, 0, "0=50 1=30 2=15 3=5 ", ""},
  };
  // The values add up to 100. Point 4, one behind the last, stands in the first pie for all that
  // moved: 15 + 5 = 20. If nothing moves, it is missing.
  for (const auto& one : kCases) {
    ChartSplit split;
    // The listed point is set for all kinds, but only Kind::own goes by it.
    split.kind = one.kind, split.limit = one.limit, split.points = {1};
    const SplitPie pies = Split(split, Number({50, 30, 15, 5}));
    EXPECT_EQ(Describe(pies.first), one.first);
    EXPECT_EQ(Describe(pies.second), one.second);
  }
}

TEST(RoundCharts, GroupsTheSegmentsOfASunburst) {
  const struct {
    const char *inner, *outer;  // a letter for each value; a blank: no name
    std::initializer_list<double> values;
    const char* expected;
  } kCases[] = {
      {"AAB", "xyz", {3, 1, 2}, "A4 B2 | x3 y1 z2 "},
      {"AAB", "xyz", {1, 5, 2}, "A6 B2 | y5 x1 z2 "},  // the greatest first
      {"ABA", "xyz", {1, 1, 1}, "A1 B1 A1 | x1 y1 z1 "},
      {"AAB", "x z", {3, 1, 2}, "A4 B2 | x3 1 z2 "},
      {"AAB", "xyz", {3, -9, 2}, "A3 B2 | x3 z2 "},
  };
  // Neighbours with the same inner letter become one segment with their sum, while the two A of
  // ABA stay apart. Negative values are dropped with their segments.
  for (const auto& one : kCases) {
    ChartModel model;
    ChartAxis& axis = model.axes.emplace_back();
    axis.id = 1, axis.has_categories = true;
    // The axis has its outermost names first, but the levels come back from the inside out.
    for (const char* level : {one.outer, one.inner}) {
      ChartNames& names = axis.names.emplace_back();
      for (uint32_t i = 0; i < 3; ++i)
        if (level[i] != ' ') names.push_back({i, std::string(1, level[i])});
    }
    ChartSeries& series = model.series.emplace_back();
    series.kind = ChartSeries::Kind::sunburst, series.names_axis = 1, series.values_axis = 2;
    series.values = Number(one.values);
    const auto levels = BuildSunburstLevels(PreparedChart(model));
    std::string text;
    for (const auto& level : levels) {
      if (!text.empty()) text += "| ";
      for (const SunburstSegment& segment : level) text += segment.name + std::to_string(int(segment.sum)) + " ";
    }
    EXPECT_EQ(text, one.expected);
    // The first outer segment has the colour of the inner one it belongs to.
    EXPECT_EQ(levels[0][0].fill.color, levels[1][0].fill.color);
  }
}

}  // namespace
}  // namespace qox::Layout
