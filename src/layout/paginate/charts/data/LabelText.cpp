/*
 * Picks the labels that hold for a point and joins the wanted pieces, in a fixed order, to one
 * text.
 */
#include "layout/paginate/charts/data/LabelText.h"

#include <cmath>

#include "layout/paginate/charts/data/ShownNumbers.h"

namespace qox::Layout {

// Labels of the point replace those of the series before it is checked whether they are seen. So
// unseen ones of its own hide the label, without falling back to the series.
const ChartLabels* FindLabels(const ChartSeries& series, uint32_t point) {
  const ChartPoint* own = FindPoint(series.own, point);
  const Rare<ChartLabels>& labels = own && own->labels ? own->labels : series.labels;
  return labels && labels->IsSeen() ? &*labels : nullptr;
}

std::string ComposeLabelText(const ChartLabels& labels, const ChartSeries& series, const std::string& category,
                             double value, LabelPart part) {
  if (!labels.text.empty()) return labels.text;
  std::string text;
  const auto add = [&](const std::string& piece) {
    if (piece.empty()) return;
    if (!text.empty()) text += labels.separator;
    text += piece;
  };
  // A format with % is meant for the part when both are shown, and the value keeps the format of
  // its series. The exact part is divided by 100 because such a format multiplies by 100: 25
  // becomes 0.25 and is shown as 25%.
  const bool has_percents = labels.format.find('%') != std::string::npos;
  if (labels.shows_cell) add(labels.cell);
  if (labels.shows_series) add(series.name);
  if (labels.shows_category) add(category);
  if (labels.shows_value) {
    const bool is_for_part = labels.shows_percent && has_percents;
    add(ShowNumber(value, labels.format.empty() || is_for_part ? series.format : labels.format));
  }
  if (labels.shows_percent)
    add(has_percents ? ShowNumber(part.exact / 100, labels.format) : ShowNumber(part.rounded, "0") + "%");
  return text;
}

}  // namespace qox::Layout
