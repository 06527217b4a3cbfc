/*
 * Draws the points of a series as slices of a circle, each as wide as its share of the sum of
 * absolute values. DrawSlices first sets aside room for labels beside the slices, then derives the
 * radius from what is left and divides it into rings if there is a hole. Each slice begins at the
 * angle where the one before it ended. The group needs at least one series, as the first one
 * decides the label room and the offset that limits the radius.
 */
#include "ooxml/drawing/charts/ChartSlices.h"

#include <numbers>

#include "io/schema/office/Tokens.h"
#include "ooxml/drawing/charts/ChartTexts.h"

namespace qox::OOXML {

namespace {

bool IsOutside(const ChartSeries& series) { return series.labels.place == XML::tok::outEnd; }

// Labels beside slices have several lines when they are long.
Point GetLabelSize(const ChartSeries& series, StringRef text, double most) {
  const Point size = GuessSize(text, series.labels.text);
  // A text 250 wide where 100 is the most becomes 100 wide and three lines high.
  return IsOutside(series) && size.x > most ? Point{most, std::ceil(size.x / most) * size.y} : size;
}

// The label stands on the place, or outwards from it.
void LabelSlice(const ChartSeries& series, size_t point, double share, Point place, Point outwards, double most,
                ChartCanvas& canvas) {
  const std::string text = MakeLabel(series, point, share);
  const Point size = GetLabelSize(series, text, most);
  // Moving by half its size along the direction makes a label straight to the right touch the
  // place with its left edge.
  if (IsOutside(series)) place = place + Point{outwards.x * size.x / 2, outwards.y * size.y / 2};
  const double width = size.x < most ? 2 * size.x : size.x;  // short ones may be wider than guessed
  canvas.Write(text, series.labels.text, {place.x - width / 2, place.y - size.y / 2, width, size.y},
               Layout::Justification::center);
}

// What labels beside the slices need on each side
Point GetLabelRoom(const ChartSeries& series, double most) {
  Point room;
  if (IsOutside(series) && !series.labels.IsEmpty())
    for (size_t i = 0; i < series.values.size(); ++i) {
      if (!series.values[i]) continue;
      // A share of 1 stands for all points, so percentages are measured as "100%".
      const Point size = GetLabelSize(series, MakeLabel(series, i, 1), most);
      room = {std::max(room.x, size.x), std::max(room.y, size.y)};
    }
  return room;
}

}  // namespace

void DrawSlices(const ChartGroup& group, const ChartCanvas::Room& room, ChartCanvas& canvas) {
  const Point middle{room.x + room.width / 2, room.y + room.height / 2};
  const double widest_label = room.width * 0.3;
  const Point labels = GetLabelRoom(group.series.front(), widest_label);
  // However large the labels are, the circle keeps a fifth of the width or a quarter of the
  // height, whichever is less.
  const double reach = std::min(std::max(room.width / 2 - labels.x, room.width / 5),
                                std::max(room.height / 2 - labels.y, room.height / 4));
  // Slices that are moved outwards still end within reach: with an offset of 0.25 the radius is
  // 0.8 of it, and 0.8 * 1.25 is 1.
  const double radius = reach / (1 + group.series.front().offset);
  const size_t rings = group.hole > 0 ? group.series.size() : 1;
  const double ring = radius * (1 - group.hole) / double(rings);
  for (size_t i = 0; i < rings; ++i) {
    const ChartSeries& series = group.series[i];
    // With a radius of 100, a hole of 0.5 and two series, a ring is 25 thick: the first spans 50
    // to 75, the second 75 to 100.
    const double outer = radius - ring * double(rings - 1 - i), inner = group.hole > 0 ? outer - ring : 0;
    double sum = 0, angle = group.first_angle * std::numbers::pi / 180;
    for (const auto& value : series.values) sum += std::abs(value.value_or(0));
    for (size_t point = 0; point < series.values.size() && sum > 0; ++point) {
      // Skipped points still count in the index, so the others keep their colours.
      if (!series.values[point] || *series.values[point] == 0) continue;
      const double share = std::abs(*series.values[point]) / sum, end = angle + share * 2 * std::numbers::pi;
      const double half = (angle + end) / 2, far = inner > 0           ? (inner + outer) / 2
                                                   : IsOutside(series) ? outer * 1.05
                                                                       : outer * 0.7;
      const Point outwards{std::sin(half), -std::cos(half)}, own_middle = middle + outwards * (radius * series.offset);
      canvas.FillSlice(own_middle, outer, inner / outer, angle, end, series.GetFill(uint32_t(point)), series.line);
      if (!series.labels.IsEmpty())
        LabelSlice(series, point, share, own_middle + outwards * far, outwards, widest_label, canvas);
      angle = end;
    }
  }
}

}  // namespace qox::OOXML
