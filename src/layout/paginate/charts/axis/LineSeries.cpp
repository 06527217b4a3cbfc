/*
 * Draws the areas, lines and markers of a series through the ends of its points, and settles which
 * look a marker has. A line is split into several paths where its look changes, while plain opaque
 * markers are gathered and drawn together. FindMarker and GetMarkerSize hold the rules by which
 * the look and size of a point override those of the series.
 */
#include "layout/paginate/charts/axis/LineSeries.h"

#include "layout/paginate/charts/axis/ChartPath.h"
#include "layout/paginate/charts/parts/ChartPaint.h"

namespace qox::Layout {

namespace {

using Look = ChartSeries::Look;

// Returns a reference into the model, never a copy, since DrawLines tells a change of line by its
// address.
const ChartLine& FindLine(const ChartSeries& series, uint32_t point) {
  const ChartPoint* own = series.own.empty() ? nullptr : FindPoint(series.own, point);
  return own && own->line ? *own->line : series.line;
}

// The largest bubble takes a quarter of the plot.
Unit GetBubbleSize(const PreparedChart& chart, const ChartSeries& series, uint32_t point, Area plot) {
  const ChartNumber* size = FindPoint(series.sizes, point);
  // Without a size, or with a negative one that is not to be shown, a bubble has the size 0.
  if (!size || chart.largest_size <= 0 || (size->value < 0 && !series.shows_negative_sizes)) return 0;
  const double part = std::min(std::abs(size->value) / chart.largest_size, 1.0);
  // In a plot of 4000 by 3000 at scale 1, the most is 750. A size of 25 where the largest is 100
  // gives 375 if sizes are areas, as the root of 0.25 is 0.5, and 187.5 before rounding if they
  // are widths. The sign is put back at the end.
  const double most = std::min(plot.width, plot.height) * 0.25 * std::clamp(series.bubble_scale, 0.0, 3.0);
  return ToPlace({std::copysign((series.sizes_are_areas ? std::sqrt(part) : part) * most, size->value), 0}).x;
}

}  // namespace

// A marker without colours of its own has those of its series.
ChartMarker FindMarker(const ChartSeries& series, uint32_t point) {
  const ChartPoint* own = series.own.empty() ? nullptr : FindPoint(series.own, point);
  ChartMarker marker = own && own->marker ? *own->marker : series.marker;
  const bool is_bubble = !series.sizes.empty();
  if (is_bubble) marker.kind = ChartMarker::Kind::circle;
  // Bubbles take the colours of the point or series in any case, other markers only if neither
  // their fill nor their line can be seen.
  if (is_bubble || (!marker.fill.IsSeen() && !marker.line.IsSeen())) {
    const bool is_line = series.look == Look::line || series.look == Look::line_and_markers;
    marker.fill = own && own->fill ? *own->fill : series.fill;
    // A series of lines may have its colour in the line alone.
    if (!marker.fill.IsSeen() && is_line) marker.fill = {series.line.color, {}};
    marker.line = is_bubble ? FindLine(series, point) : ChartLine();
  }
  return marker;
}

Unit GetMarkerSize(const PreparedChart& chart, const ChartSeries& series, uint32_t point, Area plot) {
  if (!series.sizes.empty()) return GetBubbleSize(chart, series, point, plot);
  const ChartPoint* own = series.own.empty() ? nullptr : FindPoint(series.own, point);
  const ChartMarker& marker = own && own->marker ? *own->marker : series.marker;
  return marker.kind == ChartMarker::Kind::none ? 0 : marker.size;
}

void DrawArea(Drawing& drawing, const PreparedSeries& series, const SeriesPlaces& places) {
  ChartPath top(series.model->is_smooth), base(false);
  // Both paths get one point for each point of the series, as MakeArea expects. Only the top may
  // be smooth.
  for (const PreparedPoint& point : series.points) top.Add(places.FindEnd(point)), base.Add(places.FindBase(point));
  Shape shape = top.MakeArea(base);
  SetFill(shape, series.model->fill);
  SetLine(shape, series.model->line);
  AddShape(drawing, std::move(shape));
}

// A point with a line of its own has it on the way from the point before.
void DrawLines(Drawing& drawing, const PreparedSeries& series, const SeriesPlaces& places) {
  const ChartSeries& model = *series.model;
  if (model.look == Look::markers) return;
  ChartPath path(model.is_smooth);
  const ChartLine* line = &model.line;
  const auto draw = [&] {
    Shape shape = path.MakeLine();
    SetLine(shape, *line);
    AddShape(drawing, std::move(shape));
    path = ChartPath(model.is_smooth);
  };
  Point previous;
  for (const PreparedPoint& point : series.points) {
    const ChartLine& own = FindLine(model, point.point);
    // If point 2 of the points 0 to 3 has its own line, three paths result: 0 to 1, 1 to 2 in the
    // line of point 2, and 2 to 3.
    if (&own != line) {
      draw();
      line = &own;
      // The new path begins where the last one ended, or a gap would show; after a missing value
      // the gap is wanted.
      if (!point.begins_piece) path.Add(previous);
    }
    if (point.begins_piece) path.EndPiece();
    previous = places.FindEnd(point);
    path.Add(previous);
  }
  draw();
}

void DrawMarkers(Drawing& drawing, const PreparedChart& chart, const PreparedSeries& series, const SeriesPlaces& places,
                 Area plot) {
  const ChartSeries& model = *series.model;
  const bool has_none = model.marker.kind == ChartMarker::Kind::none || model.look == Look::stock;
  if (model.sizes.empty() && has_none && model.own.empty()) return;
  // A number that no point is expected to have, so the look is that of the series.
  const ChartMarker usual = FindMarker(model, UINT32_MAX);
  const bool is_opaque = usual.fill.color >> 24 == 0xFF && !usual.fill.gradient;  // else it shows where markers overlap
  std::vector<Point> alike;
  for (const PreparedPoint& point : series.points) {
    const bool has_own = !model.own.empty() && FindPoint(model.own, point.point);
    const Point place = places.FindEnd(point);
    if (!places.IsInPlot(place) || (has_none && model.sizes.empty() && !has_own)) continue;
    // Nothing of these markers differs from `usual`, not even the size, so one call can draw them
    // all.
    if (!has_own && is_opaque && model.sizes.empty()) {
      alike.push_back(place);
      continue;
    }
    ChartMarker marker = has_own ? FindMarker(model, point.point) : usual;
    marker.size = GetMarkerSize(chart, model, point.point, plot);
    DrawMarker(drawing, marker, place);
  }
  // Drawn last, these lie above the markers drawn one by one.
  if (!alike.empty()) DrawMarkers(drawing, usual, alike);
}

}  // namespace qox::Layout
