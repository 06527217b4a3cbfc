/*
 * Runs FillChart on series that exist beforehand, with JSON that has gaps and wrong values, and
 * reads the results from the model. The second test calls it three times on one chart, so later
 * checks rest on earlier calls.
 */
#include "layout/elements/charts/ChartDescription.h"

#include <gtest/gtest.h>

namespace qox::Layout {
namespace {

TEST(ChartDescription, FillsTheSeriesThatTheChartHas) {
  Chart chart;
  chart.model.series.resize(2);
  chart.model.series[0].names_axis = 1;
  Vec size;
  // Three entries meet two series, so the last one, {}, has none to fill.
  FillChart(chart, size, JSONValue::ParseJSON(R"({"chartType": "PIE", "title": "Sales", "theme": "Nature", "data": {
      "categories": {"data": ["North", "South"]},
      "series": [{"name": {"data": ["2024"]}, "data": {"data": [1, "x", 2.5]}, "showLabels": true}, null, {}]}})"));
  const ChartModel& model = chart.model;
  EXPECT_EQ(size, (Vec{14400, 10080}));
  EXPECT_EQ(model.title.box, 1u);
  EXPECT_EQ(model.colors[0], 0xFF2E8B57);
  EXPECT_EQ(model.axes[0].names[0][1].text, "South");
  const ChartSeries& series = model.series[0];
  EXPECT_EQ(series.kind, ChartSeries::Kind::pie);
  EXPECT_EQ(series.name, "2024");
  ASSERT_EQ(series.values.size(), 3u);
  // "x" counts as 0 and keeps its place, so 2.5 stays at index 2.
  EXPECT_EQ(series.values[1].value, 0);
  EXPECT_EQ(series.values[2].value, 2.5);
  EXPECT_TRUE(series.labels->shows_value);
  EXPECT_EQ(model.series[1].kind, ChartSeries::Kind::columns);  // its entry says nothing
}

TEST(ChartDescription, LeavesTheLookOfACompleteChart) {
  Chart chart;
  chart.model.series.resize(1);
  chart.model.series[0].name = "Old";
  chart.model.series[0].fill.color = 0xFF123456;
  Vec size{100, 100};
  FillChart(chart, size, JSONValue::ParseJSON(R"({"chartType": "radar", "data": {"series": [
      {"data": {"data": [1, 2]}, "trendlineType": "movingavg"}]}})"));
  // A reference, so the checks after later calls see their changes; it holds while `series` isn't
  // resized.
  const ChartSeries& series = chart.model.series[0];
  EXPECT_EQ(size, (Vec{100, 100}));
  // With a size given, "radar" doesn't change the kind.
  EXPECT_EQ(series.kind, ChartSeries::Kind::columns);
  EXPECT_EQ(series.fill.color, 0xFF123456);
  EXPECT_EQ(series.trendline->name, "Old (Trend)");

  FillChart(chart, size, JSONValue::ParseJSON(R"({"theme": "vivid"})"));
  EXPECT_EQ(series.fill.color, 0xC8D90000);  // a little darker
  FillChart(chart, size, JSONValue::ParseJSON("no object"));
  // Both values still come from the first call.
  EXPECT_EQ(series.values.size(), 2u);
}

}  // namespace
}  // namespace qox::Layout
