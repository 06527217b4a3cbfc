// Without a width or a number of bins, Scott's rule gives the width: 3.5 deviations, divided by the third root of the
// number of values. The first and the last bin may hold all that is below or above a limit.
#include "layout/paginate/charts/data/Bins.h"

#include <algorithm>
#include <cmath>

#include "layout/paginate/charts/data/ShownNumbers.h"

namespace qox::Layout {

namespace {

// This caps the ranges between the limits, whatever width is asked for.
constexpr double kMostBins = 1000;

// The sum of squares is divided by one less than the count, so a single value gives 0. Equal
// values end at 0 too, or so near to it that only rounding is left.
double FindUsualWidth(const ChartNumbers& values) {
  const double count = double(values.size());
  double mean = 0, squares = 0;
  for (const ChartNumber& number : values) mean += number.value / count;
  for (const ChartNumber& number : values) squares += (number.value - mean) * (number.value - mean);
  return count > 1 ? 3.5 * std::sqrt(squares / (count - 1)) / std::cbrt(count) : 0;
}

// Names show one decimal at most, while counting uses the unrounded limits.
std::string Show(double value) { return ShowNumber(std::round(value * 10) / 10, {}); }

struct BinRow {
  double least, most, width;
  bool has_first, has_last;  // with all below or above
  bool closes_right;
  size_t count;  // with these

  // A value on a border belongs to the lower bin if bins close at the right. From 0 in steps of 2,
  // the value 4 has place 2 and goes to bin 1, which is (2,4]; otherwise it goes to bin 2, [4,6).
  // The least value stays in bin 0, and the clamp keeps the greatest one in the last bin.
  size_t Find(double value) const {
    if (has_first && (closes_right ? value <= least : value < least)) return 0;
    if (has_last && (closes_right ? value > most : value >= most)) return count - 1;
    const double place = (value - least) / width, whole = std::floor(place);
    const double bin = closes_right && place == whole && whole > 0 ? whole - 1 : whole;
    return static_cast<size_t>(std::clamp(bin + (has_first ? 1 : 0), 0.0, double(count - 1)));
  }

  std::string Name(size_t bin) const {
    if (has_first && bin == 0) return (closes_right ? "≤ " : "< ") + Show(least);
    if (has_last && bin == count - 1) return (closes_right ? "> " : "≥ ") + Show(most);
    // A first bin for all below shifts the others by one, so bin 1 begins at the lower limit.
    const double from = std::round(((double(bin) - (has_first ? 1 : 0)) * width + least) * 10) / 10;
    const bool has_begin = !closes_right || bin == 0, has_end = closes_right || bin == count - 1;
    return (has_begin ? "[" : "(") + Show(from) + "," + Show(from + width) + (has_end ? "]" : ")");
  }
};

}  // namespace

std::vector<Bin> CountBins(const ChartSeries& series) {
  if (series.values.empty()) return {};
  const ChartBins wish = series.bins ? *series.bins : ChartBins{};
  const auto [least, most] = std::ranges::minmax_element(series.values, {}, &ChartNumber::value);
  BinRow row{.least = wish.underflow.value_or(least->value),
             .most = wish.overflow.value_or(most->value),
             .width = 0,
             .has_first = wish.underflow.has_value(),
             .has_last = wish.overflow.has_value(),
             .closes_right = wish.closes_right,
             .count = 0};
  const double range = std::max(row.most - row.least, 0.0), others = int(row.has_first) + int(row.has_last);
  // The wished number includes the bins beyond the limits: 5 with both of them leaves 3 inner
  // ones. If none is left, the usual width is taken.
  const double inner = double(wish.count.value_or(0)) - others;
  row.width = wish.width.value_or(inner > 0 ? range / inner : FindUsualWidth(series.values));
  // The negated test also catches a width that isn't a number. The division in Find relies on it.
  if (!(row.width > 0)) return {};
  // A range of 5000 in steps of 1 gets steps of 5, which makes 1000 bins.
  row.width = std::max(row.width, range / kMostBins);
  // The small subtraction keeps a quotient such as 3.0000000000000004 at 3 bins instead of 4.
  // Without outer bins at least one remains, so that count - 1 can't wrap in Find.
  row.count = static_cast<size_t>(std::max(std::ceil(range / row.width - 1e-9), others > 0 ? 0.0 : 1.0) + others);
  std::vector<Bin> bins(row.count);
  for (const ChartNumber& number : series.values) ++bins[row.Find(number.value)].count;
  for (size_t i = 0; i < bins.size(); ++i) bins[i].name = row.Name(i);
  return bins;
}

}  // namespace qox::Layout
