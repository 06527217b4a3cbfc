/*
 * Sets the text of a label into lines, finds its place inside the chart and draws it over its
 * ground. Draw expects the area that Place returned, after any fitting or turning, since both
 * change the size.
 */
#include "layout/paginate/charts/parts/DataLabel.h"

#include "layout/paginate/charts/parts/ChartPaint.h"

namespace qox::Layout {

// Keeps a pointer to `look`, which has to outlive the label.
DataLabel::DataLabel(PaginationRun& run, const ChartModel& chart, const ChartLabels& look, StringRef text, Unit width)
    : m_look(&look), m_text(run, GetChartFormat(run, chart, look.style), text) {
  constexpr Unit kPadding = 120;
  if (look.fill.IsSeen() || look.line.IsSeen()) m_padding = kPadding;
  m_text.Fit(width);
}

Vec DataLabel::GetSize() const {
  const Vec size = m_text.GetSize();
  return {size.x + 2 * m_padding, size.y};
}

Area DataLabel::Place(Point middle, Vec chart_size) const {
  const Vec size = GetSize(), center = ToPlace(middle);
  const auto keep_inside = [](Unit place, Unit length, Unit room) {
    return std::max(std::min(place, room - length), 0);
  };
  // The offset counts from the place that is already inside. In a chart 10000 wide, a label of
  // 2000 with its middle at 9800 moves from 8800 to 8000 first. A label larger than the chart
  // begins at 0.
  const Unit x = keep_inside(center.x - size.x / 2, size.x, chart_size.x);
  const Unit y = keep_inside(center.y - size.y / 2, size.y, chart_size.y);
  const auto choose = [](const std::optional<double>& stated, Unit usual, Unit room) {
    // A stated corner is a part of the chart and replaces place and offset.
    return stated ? static_cast<Unit>(std::lround(std::clamp(*stated, 0., 1.) * room)) : usual;
  };
  return {keep_inside(choose(m_look->corner.left, x + m_look->offset.x, chart_size.x), size.x, chart_size.x),
          keep_inside(choose(m_look->corner.top, y + m_look->offset.y, chart_size.y), size.y, chart_size.y), size.x,
          size.y};
}

void DataLabel::Draw(Drawing& drawing, Area place) const {
  Shape ground;
  ground.AddRect(place);
  SetFill(ground, m_look->fill);
  SetLine(ground, m_look->line);
  AddShape(drawing, std::move(ground));
  m_text.Draw(drawing, {place.x + m_padding, place.y});
}

}  // namespace qox::Layout
