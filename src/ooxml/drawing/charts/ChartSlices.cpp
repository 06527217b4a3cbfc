#include "ooxml/drawing/charts/ChartSlices.h"

#include <numbers>

#include "ooxml/drawing/charts/ChartTexts.h"

namespace qox::OOXML {

namespace {

void LabelSlice(const ChartSeries& series, size_t point, double share, Point place, ChartCanvas& canvas) {
  const std::string text = MakeLabel(series, point, share);
  const Point size = GuessSize(text, series.labels.text);
  canvas.Write(text, series.labels.text, {place.x - size.x, place.y - size.y / 2, 2 * size.x, size.y},
               Layout::Justification::center);
}

}  // namespace

void DrawSlices(const ChartGroup& group, const ChartCanvas::Room& room, ChartCanvas& canvas) {
  const Point middle{room.x + room.width / 2, room.y + room.height / 2};
  const double radius = std::min(room.width, room.height) / 2 / (1 + group.series.front().offset);
  const size_t rings = group.hole > 0 ? group.series.size() : 1;
  const double ring = radius * (1 - group.hole) / double(rings);
  for (size_t i = 0; i < rings; ++i) {
    const ChartSeries& series = group.series[i];
    const double outer = radius - ring * double(rings - 1 - i), inner = group.hole > 0 ? outer - ring : 0;
    double sum = 0, angle = group.first_angle * std::numbers::pi / 180;
    for (const auto& value : series.values) sum += std::abs(value.value_or(0));
    for (size_t point = 0; point < series.values.size() && sum > 0; ++point) {
      if (!series.values[point] || *series.values[point] == 0) continue;
      const double share = std::abs(*series.values[point]) / sum, end = angle + share * 2 * std::numbers::pi;
      const double half = (angle + end) / 2, far = inner > 0 ? (inner + outer) / 2 : outer * 0.7;
      const Point outwards{std::sin(half), -std::cos(half)}, own_middle = middle + outwards * (radius * series.offset);
      canvas.FillSlice(own_middle, outer, inner / outer, angle, end, series.GetFill(uint32_t(point)), series.line);
      if (!series.labels.IsEmpty()) LabelSlice(series, point, share, own_middle + outwards * far, canvas);
      angle = end;
    }
  }
}

}  // namespace qox::OOXML
