/*
 * Sorts pointers to the model's series by layer, then turns some of them round within their layer.
 * The pointers lead into the given chart, so it must outlive them. Charts whose first series is
 * round keep the model's order.
 */
#include "layout/paginate/charts/data/SeriesOrder.h"

#include <algorithm>

namespace qox::Layout {

namespace {

using Kind = ChartSeries::Kind;
using Stacking = ChartSeries::Stacking;
using Look = ChartSeries::Look;

int GetLayer(const ChartSeries* series) {
  if (series->look == Look::line && series->fills_area) return 0;
  return series->look == Look::boxes ? 1 : 2;
}

bool IsRound(const ChartSeries& series) {
  return series.kind == Kind::pie || series.kind == Kind::ring || series.kind == Kind::sunburst;
}

}  // namespace

std::vector<const ChartSeries*> OrderSeries(const ChartModel& chart, bool is_legend) {
  std::vector<const ChartSeries*> order;
  for (const ChartSeries& series : chart.series)
    if (!is_legend || series.is_in_legend) order.push_back(&series);
  // The test for an empty chart must come first, as the first series is read next.
  if (chart.series.empty() || IsRound(chart.series[0])) return order;

  using Side = ChartLegend::Side;
  const Side side = chart.legend ? chart.legend->side : Side::right;
  const bool is_column = chart.table || side == Side::left || side == Side::right || side == Side::corner;
  const auto is_reversed = [&](const ChartSeries* series) {
    const bool is_stacked = series->stacking != Stacking::none;
    return series->kind == Kind::bars ? !is_stacked : is_legend && is_column && is_stacked;
  };
  // A stable sort keeps the model's order within a layer, which the turning below relies on.
  std::ranges::stable_sort(order, {}, GetLayer);
  for (auto begin = order.begin(); begin != order.end();) {
    const int layer = GetLayer(*begin);
    const auto end = std::find_if(begin, order.end(), [&](const auto* series) { return GetLayer(series) != layer; });
    std::vector<const ChartSeries*> reversed;
    std::copy_if(begin, end, std::back_inserter(reversed), is_reversed);
    // Only the places of series that turn are refilled, from the last to the first: of bars A and
    // C with a stacked B between them, A B C becomes C B A.
    for (; begin != end; ++begin)
      if (is_reversed(*begin)) *begin = reversed.back(), reversed.pop_back();
  }
  return order;
}

}  // namespace qox::Layout
