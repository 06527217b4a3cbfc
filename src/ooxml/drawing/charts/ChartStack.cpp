/*
 * Gives each value the span it covers when the series of a group stand on each other. A first pass
 * sums the absolute values at each point, the second piles up positive and negative values apart.
 * Values of 3, -2 and 4 span 0 to 3, 0 to -2 and 3 to 7.
 */
#include "ooxml/drawing/charts/ChartStack.h"

namespace qox::OOXML {

Spans Stack(const ChartGroup& group) {
  Spans spans;
  std::vector<double> above, below, sums;
  for (const ChartSeries& series : group.series)
    for (size_t i = 0; i < series.values.size(); ++i) {
      if (sums.size() <= i) sums.resize(i + 1);
      sums[i] += std::abs(series.values[i].value_or(0));
    }
  above.resize(sums.size()), below.resize(sums.size());
  for (const ChartSeries& series : group.series) {
    auto& own = spans.emplace_back(series.values.size());
    for (size_t i = 0; i < series.values.size(); ++i) {
      if (!series.values[i]) continue;
      double value = *series.values[i];
      if (group.stacking == ChartGroup::Stacking::none) {
        own[i] = Span{0, value};
        continue;
      }
      // Negative values count in the sum but keep their sign: 30 and -10 become 0.75 and -0.25.
      if (group.stacking == ChartGroup::Stacking::percent) value = sums[i] > 0 ? value / sums[i] : 0;
      double& end = value < 0 ? below[i] : above[i];
      own[i] = Span{end, end + value};
      end += value;
    }
  }
  return spans;
}

}  // namespace qox::OOXML
