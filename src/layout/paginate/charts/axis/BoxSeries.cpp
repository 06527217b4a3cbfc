/*
 * Draws the boxes of one series between the base and the end that SeriesPlaces finds for each
 * point, then the lines that join neighbouring boxes of a stacked series. Boxes that look alike
 * share one shape, which is added after those with a shape of their own.
 */
#include "layout/paginate/charts/axis/BoxSeries.h"

#include "layout/paginate/charts/parts/ChartPaint.h"

namespace qox::Layout {

namespace {

// The end may lie on either side of the base, so the corners are put in order: a base at y 2000
// gives the top 2000 with an end at 3000, but 1000 with an end at 1000.
Area MakeBox(const SeriesPlaces& places, const PreparedPoint& point) {
  const double half = places.GetBoxWidth() / 2;
  const Point side = places.IsLying() ? Point{0, half} : Point{half, 0};
  const Vec one = ToPlace(places.FindBase(point) - side), other = ToPlace(places.FindEnd(point) + side);
  return {std::min(one.x, other.x), std::min(one.y, other.y), std::abs(other.x - one.x), std::abs(other.y - one.y)};
}

// From the end of each box to that of the next one
Shape JoinBoxes(const PreparedSeries& series, const SeriesPlaces& places) {
  Shape lines;
  for (size_t i = 1; i < series.points.size(); ++i) {
    const PreparedPoint &from = series.points[i - 1], &to = series.points[i];
    // Where a point between is absent, no line bridges the gap.
    if (to.point != from.point + 1) continue;
    const Point begin = places.FindEnd(from), end = places.FindEnd(to);
    const double half = places.GetBoxWidth() / 2, way = places.IsLying() ? end.y - begin.y : end.x - begin.x;
    // On an axis that runs backwards the next box has the smaller coordinate, so the facing edges
    // change sides. With a half width of 400, middles at 1000 and 3000 give a line from 1400 to
    // 2600, and from 2600 to 1400 the other way.
    const double side = way < 0 ? -half : half;
    const Point edge = places.IsLying() ? Point{0, side} : Point{side, 0};
    lines.MoveTo(ToPlace(begin + edge));
    lines.LineTo(ToPlace(end - edge));
  }
  return lines;
}

}  // namespace

void DrawBoxes(Drawing& drawing, const PreparedChart& chart, const PreparedSeries& series, const SeriesPlaces& places) {
  const ChartSeries& model = *series.model;
  Shape alike;  // all boxes without a look of their own are one shape
  for (const PreparedPoint& point : series.points) {
    const ChartPoint* own = FindPoint(model.own, point.point);
    const bool is_alone = model.fill.gradient || (own && (own->fill || own->line));
    Shape single;
    (is_alone ? single : alike).AddRect(MakeBox(places, point));
    if (!is_alone) continue;
    SetFill(single, own && own->fill ? *own->fill : model.fill);
    SetLine(single, own && own->line ? *own->line : model.line);
    AddShape(drawing, std::move(single));
  }
  SetFill(alike, model.fill);
  SetLine(alike, model.line);
  AddShape(drawing, std::move(alike));
  if (!chart.model.series_lines.IsSeen() || model.stacking == ChartSeries::Stacking::none) return;
  Shape lines = JoinBoxes(series, places);
  SetLine(lines, chart.model.series_lines);
  AddShape(drawing, std::move(lines));
}

}  // namespace qox::Layout
