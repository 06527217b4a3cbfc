/*
 * Turns the settings of error bars into a span for each point. The mean and the deviations of all
 * present points are found once, before the loop, as some kinds of amounts depend on the whole
 * series. Each span then starts as a single number and is widened at the ends that the bars have.
 * The result may be shorter than the list of points.
 */
#include "layout/paginate/charts/data/ErrorRanges.h"

namespace qox::Layout {

namespace {

using Amount = ChartErrorBars::Amount;

struct Spread {
  double mean = 0, deviation = 0, standard_error = 0;
};

// For 2, 4 and 6 the mean is 4, the deviation 2 and the standard error 2 / √3, about 1.15. A
// single value leaves both deviations at 0, and no values leave all three at 0.
Spread FindSpread(const std::vector<PreparedPoint>& points, const std::vector<double>& measured) {
  Spread spread;
  std::vector<double> values;
  for (size_t i = 0; i < points.size(); ++i)
    if (!points[i].is_missing) values.push_back(measured[i]);
  const double count = double(values.size());
  for (const double value : values) spread.mean += value / count;
  double squares = 0;
  for (const double value : values) squares += (value - spread.mean) * (value - spread.mean);
  if (count > 1) spread.deviation = std::sqrt(squares / (count - 1));
  if (count > 0) spread.standard_error = spread.deviation / std::sqrt(count);
  return spread;
}

}  // namespace

std::vector<ErrorSpan> FindErrorRanges(const ChartErrorBars& bars, const std::vector<PreparedPoint>& points,
                                       const std::vector<double>& measured) {
  const Spread spread = FindSpread(points, measured);
  // Own amounts are looked up by the number of the point in the series, and a point without one
  // gets 0.
  const auto find_amount = [&](double value, uint32_t point, const ChartNumbers& own) {
    switch (bars.amount) {
      case Amount::fixed:
        return bars.value;
      case Amount::percent:
        return value * bars.value / 100;
      case Amount::deviation:
        return spread.deviation * bars.value;
      case Amount::standard_error:
        return spread.standard_error;
      case Amount::own:
        break;
    }
    const ChartNumber* number = FindPoint(own, point);
    return number ? number->value : 0;
  };
  std::vector<ErrorSpan> spans;
  for (uint32_t i = 0; i < points.size(); ++i) {
    if (points[i].is_missing) continue;
    const double base = bars.amount == Amount::deviation ? spread.mean : measured[i];
    // The span keeps the index in `points`, not the number of the point, because skipped points
    // break any match by position.
    ErrorSpan span{i, base, base};
    if (bars.ends != ChartErrorBars::Ends::plus) span.from -= find_amount(base, points[i].point, bars.minus);
    if (bars.ends != ChartErrorBars::Ends::minus) span.to += find_amount(base, points[i].point, bars.plus);
    if (std::isfinite(span.from) && std::isfinite(span.to)) spans.push_back(span);
  }
  return spans;
}

}  // namespace qox::Layout
