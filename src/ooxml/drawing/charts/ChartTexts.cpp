/*
 * Makes the texts of a chart from its data: formatted numbers, labels of points and names of
 * categories. MakeLabel joins the parts that a series asks for and has ShowNumber format values
 * and shares.
 */
#include "ooxml/drawing/charts/ChartTexts.h"

#include <algorithm>

#include "base/format/DataFormatter.h"

namespace qox::OOXML {

std::string ShowNumber(double value, StringRef format) {
  using Common::DataFormatter;
  DataFormatter formatter;
  if (format.empty()) format = "General";
  const std::string text = formatter.Format(value, DataFormatter::kNumber, format).text;
  // A format that gives no text for a number is tried again as one of dates.
  return text.empty() ? formatter.Format(value, DataFormatter::kDateTime, format).text : text;
}

std::string MakeLabel(const ChartSeries& series, size_t point, double share) {
  const ChartLabels& labels = series.labels;
  std::string text = labels.series ? series.name : std::string();
  const auto add = [&](const std::string& part) { text += (text.empty() || part.empty() ? "" : "; ") + part; };
  if (labels.category && point < series.categories.size()) add(series.categories[point]);
  // The point must have a value here; callers skip empty points first.
  if (labels.value) add(ShowNumber(*series.values[point], series.number_format));
  if (labels.percent && share > 0) add(ShowNumber(share, "0%"));
  return text;
}

std::vector<std::string> NameCategories(const ChartGroup& group) {
  // At least one name comes back, even if no series has values. Names of the first series count
  // for all, and missing ones at its end stay empty.
  size_t count = 1;
  for (const ChartSeries& series : group.series)
    count = std::max({count, series.values.size(), series.categories.size()});
  std::vector<std::string> names = group.series.front().categories;
  const bool has_names = !names.empty();
  names.resize(count);
  for (size_t i = 0; i < count && !has_names; ++i) names[i] = std::to_string(i + 1);
  return names;
}

}  // namespace qox::OOXML
