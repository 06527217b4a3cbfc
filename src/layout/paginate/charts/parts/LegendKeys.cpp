/*
 * Builds the entries of a legend and paints the key beside each. ListEntries looks at the first
 * series in the legend and takes the names from one of three sources: the innermost sunburst
 * segments, the categories, or the series followed by their trendlines. The source passes each
 * name to one shared callback, which numbers it, drops hidden ones and stops at the limit. The key
 * is passed as a function, so that it is built just for entries that are kept. GetKey decides
 * between line and box, and GetKeyWidth and DrawKey follow that choice.
 */
#include "layout/paginate/charts/parts/LegendKeys.h"

#include <algorithm>

#include "layout/elements/charts/ChartColors.h"
#include "layout/paginate/charts/data/SunburstLevels.h"

namespace qox::Layout {
namespace {

using Kind = ChartSeries::Kind;

bool IsRound(Kind kind) { return kind == Kind::pie || kind == Kind::ring || kind == Kind::sunburst; }

// Points that differ in their colours are told apart by the names of their categories.
bool ListsCategories(const PreparedChart& chart) {
  // Needs at least one series in the legend; ListEntries returns early where there is none.
  const ChartSeries& first = *chart.series[chart.in_legend[0]].model;
  if (IsRound(first.kind)) return true;
  const auto has_fill = [](const ChartPoint& point) { return point.fill.has_value(); };
  // One point with a fill of its own is not enough, two are. A trendline rules categories out,
  // because AddSeries is what gives it an entry.
  return chart.in_legend.size() == 1 && !first.trendline && std::ranges::count_if(first.own, has_fill) >= 2;
}

LegendKey GetPointKey(const ChartModel& chart, const ChartSeries& series, uint32_t point) {
  // Starts from the key of the series, so that a point keeps whatever it doesn't set itself.
  LegendKey key = GetKey(series);
  const ChartPoint* own = FindPoint(series.own, point);
  if (own && own->fill)
    key.fill = *own->fill;
  else if (IsRound(series.kind))
    key.fill = {GetPointColor(chart, point), {}};
  if (own && own->line) key.line = *own->line;
  return key;
}

void AddCategories(const PreparedChart& chart, const auto& add) {
  const PreparedSeries& series = chart.series[chart.in_legend[0]];
  const PreparedAxis& axis = chart.axes[series.along];
  for (uint32_t i = 0; i < axis.categories; ++i) {
    std::string name = chart.ShowCategory(axis, i);
    // A category without a name is listed by its place counted from one: i = 2 gives "3".
    if (name.empty()) name = std::to_string(i + 1);
    if (!add(std::move(name), [&] { return GetPointKey(chart.model, *series.model, i); })) return;
  }
}

// Those of the innermost ring, in the order of the data
void AddBranches(const PreparedChart& chart, const auto& add) {
  auto levels = BuildSunburstLevels(chart);
  if (levels.empty()) return;
  // Must come before the first add, since hidden entries are found by the order in which names are
  // added. Segments without a name take no number.
  std::ranges::sort(levels[0], {}, &SunburstSegment::point);
  for (const SunburstSegment& segment : levels[0])
    if (!segment.name.empty()) add(segment.name, [&] { return LegendKey{.fill = segment.fill}; });
}

void AddSeries(const PreparedChart& chart, const auto& add) {
  for (const uint32_t place : chart.in_legend) {
    const ChartSeries& series = *chart.series[place].model;
    add(series.name, [&] { return GetKey(series); });
  }
  // A second pass, so that trendlines are numbered after the series: behind three series the first
  // one has number 3.
  for (const uint32_t place : chart.in_legend)
    if (const auto& trendline = chart.series[place].model->trendline)
      add(trendline->name, [&] { return LegendKey{.line = trendline->line, .is_line = true}; });
}

}  // namespace

LegendKey GetKey(const ChartSeries& series) {
  const bool is_box = series.look == ChartSeries::Look::boxes || series.fills_area || !series.sizes.empty();
  LegendKey key{series.fill, series.line, {}, !is_box};
  if (is_box) return key;
  key.marker = series.marker;
  // It remains a line key with the width of one, but just its marker is seen.
  if (series.look == ChartSeries::Look::markers) key.line = {};
  return key;
}

std::vector<LegendEntry> ListEntries(const PreparedChart& chart, size_t most) {
  std::vector<LegendEntry> entries;
  if (chart.in_legend.empty()) return entries;
  // Both choices are named vectors, so the reference needs no copy. The list has to be ascending
  // for the binary search below.
  const std::vector<uint32_t> none, &hidden = chart.model.legend ? chart.model.legend->hidden : none;
  uint32_t number = 0;
  const auto add = [&](std::string text, const auto& get_key) {
    // The number goes up for hidden entries too. With 1 hidden, the names A, B, C get 0, 1, 2, and
    // A and C are kept.
    if (!std::ranges::binary_search(hidden, number++) && entries.size() < most)
      entries.push_back({std::move(text), get_key()});
    return entries.size() < most;
  };
  if (chart.series[chart.in_legend[0]].model->kind == Kind::sunburst)
    AddBranches(chart, add);
  else
    ListsCategories(chart) ? AddCategories(chart, add) : AddSeries(chart, add);
  return entries;
}

// For a text size of 240 a line is 480 long and a box 160 wide.
Unit GetKeyWidth(bool is_line, Unit text_size) { return is_line ? text_size * 2 : text_size * 2 / 3; }

void DrawKey(Drawing& drawing, const LegendKey& key, Unit text_size, Point middle) {
  constexpr Unit kWidestLine = 160, kLargestMarker = 250;
  ChartLine line = key.line;
  // Line and marker are capped, so that heavy ones in the plot don't swamp the small key.
  line.width = std::min(line.width, kWidestLine);
  const double half = GetKeyWidth(key.is_line, text_size) / 2.0;
  if (key.is_line) {
    DrawLine(drawing, middle - Point{half, 0}, middle + Point{half, 0}, line);
    ChartMarker marker = key.marker;
    marker.size = std::min(marker.size, kLargestMarker);
    return DrawMarker(drawing, marker, middle);
  }
  const Vec corner = ToPlace(middle - Point{half, half});
  const auto side = static_cast<Unit>(2 * half);
  Shape box;
  box.AddRect({corner.x, corner.y, side, side});
  SetFill(box, key.fill);
  SetLine(box, line);
  AddShape(drawing, std::move(box));
}

}  // namespace qox::Layout
