/*
 * Adds up the percent stacks on construction, then lets each series take its place on the ends
 * left by those before it. The points must be filled before construction, and a series placed
 * once, as each call moves the ends on.
 */
#include "layout/paginate/charts/data/SeriesStacks.h"

namespace qox::Layout {

namespace {
using Stacking = ChartSeries::Stacking;
bool HasBoxes(const PreparedSeries& series) { return series.model->look == ChartSeries::Look::boxes; }
}  // namespace

SeriesStacks::Key SeriesStacks::GetKey(const PreparedSeries& series) {
  return {series.model->stacking, series.model->group, series.along, series.values, HasBoxes(series)};
}

SeriesStacks::SeriesStacks(std::span<const PreparedSeries> all) {
  for (const PreparedSeries& series : all) {
    if (series.model->stacking != Stacking::percent) continue;
    auto& stacks = m_stacks[GetKey(series)];
    for (const PreparedPoint& point : series.points) stacks[point.point].sum += std::abs(point.value);
  }
}

double SeriesStacks::GetPart(const PreparedSeries& series, uint32_t point) const {
  if (series.model->stacking != Stacking::percent) return 1;
  // Throws for a series or point that was not there on construction.
  const double sum = m_stacks.at(GetKey(series)).at(point).sum;
  return sum > 0 ? 1 / sum : 1;
}

void SeriesStacks::Place(PreparedSeries& series) {
  if (series.model->stacking == Stacking::none) return;
  auto& stacks = m_stacks[GetKey(series)];
  for (PreparedPoint& point : series.points) {
    Stack& stack = stacks[point.point];
    // Boxes of 30, -10 and 60 in a percent stack have the sum 100, so they span 0 to 0.3, 0 to
    // -0.1 and 0.3 to 0.9.
    double& end = HasBoxes(series) && point.value < 0 ? stack.below : stack.above;
    point.from = end;
    point.to = end += point.value * GetPart(series, point.point);
  }
}

}  // namespace qox::Layout
