/*
 * Draws what is added to the points of a chart: error bars, lines that span the values of a
 * category, and trendlines. Each function gathers its lines in one shape per look, in places from
 * SeriesPlaces, and adds it to the drawing once.
 */
#include "layout/paginate/charts/axis/Decorations.h"

#include <map>

#include "layout/paginate/charts/axis/ChartPath.h"
#include "layout/paginate/charts/parts/ChartPaint.h"

namespace qox::Layout {

namespace {

using Ends = ChartErrorBars::Ends;

// To either side of the bar, so that a cap is twice as long.
constexpr double kHalfCap = 90;

// `from` must be the minus end and `to` the plus end, as the choice of caps goes by this order.
void AddBar(Shape& shape, Point from, Point to, Point cap, const ChartErrorBars& bars) {
  const auto add_line = [&](Point begin, Point end) { shape.MoveTo(ToPlace(begin)), shape.LineTo(ToPlace(end)); };
  add_line(from, to);
  if (!bars.has_caps) return;
  if (bars.ends != Ends::plus) add_line(from - cap, from + cap);
  if (bars.ends != Ends::minus) add_line(to - cap, to + cap);
}

}  // namespace

void DrawErrorBars(Drawing& drawing, const PreparedSeries& series, const SeriesPlaces& places) {
  for (size_t i = 0; i < series.errors.size(); ++i) {
    // Errors and error bars of the model are parallel, so one index serves both.
    const ChartErrorBars& bars = series.model->error_bars[i];
    // A cap lies across its bar: an upright bar has a level cap, unless the chart is lying, where
    // the bar itself runs level.
    const Point cap = bars.is_upright != places.IsLying() ? Point{kHalfCap, 0} : Point{0, kHalfCap};
    Shape shape;
    for (const ErrorSpan& span : series.errors[i]) {
      const PreparedPoint& point = series.points[span.point];
      // Bars along the values stand in the middle of their box. Those along the first axis have
      // both ends scaled there, without the shift of a box.
      if (bars.is_upright)
        AddBar(shape, places.FindInBox(point.along, span.from), places.FindInBox(point.along, span.to), cap, bars);
      else
        AddBar(shape, places.Find(span.from, point.to), places.Find(span.to, point.to), cap, bars);
    }
    SetLine(shape, bars.line);
    AddShape(drawing, std::move(shape));
  }
}

void DrawHighLow(Drawing& drawing, const PreparedChart& chart, const AxisFrame& frame) {
  if (!chart.model.high_low) return;
  struct Category {
    const PreparedSeries* series = nullptr;
    double along = 0;
    ChartRange range = {};
  };
  // Keyed by the number of the point, so that values of several series meet in one category. The
  // first series found there gives the place and the scale for both ends.
  std::map<uint32_t, Category> categories;
  for (const PreparedSeries& series : chart.series) {
    if (series.model->look == ChartSeries::Look::boxes || series.model->fills_area) continue;
    for (const PreparedPoint& point : series.points) {
      if (point.is_missing) continue;
      Category& category = categories[point.point];
      if (!category.series) category.series = &series, category.along = point.along;
      category.range.Add(point.to);
    }
  }
  Shape shape;
  for (const auto& [number, category] : categories) {
    // A single value, or equal ones, leave nothing to span.
    if (category.range.least >= category.range.most) continue;
    const SeriesPlaces places(chart, *category.series, frame);
    shape.MoveTo(ToPlace(places.FindInBox(category.along, category.range.least)));
    shape.LineTo(ToPlace(places.FindInBox(category.along, category.range.most)));
  }
  SetLine(shape, *chart.model.high_low);
  AddShape(drawing, std::move(shape));
}

void DrawTrendline(Drawing& drawing, const PreparedSeries& series, const SeriesPlaces& places) {
  if (series.trend.curve.empty()) return;
  ChartPath path(false);
  // The path is not smooth, so the curve must come with enough points to look round.
  for (const Point point : series.trend.curve) path.Add(places.Find(point.x, point.y));
  Shape shape = path.MakeLine();
  SetLine(shape, series.model->trendline->line);
  AddShape(drawing, std::move(shape));
}

}  // namespace qox::Layout
