// Labels of points and of trendlines.
#include "layout/paginate/charts/axis/AxisSeries.h"
#include "layout/paginate/charts/axis/LineSeries.h"
#include "layout/paginate/charts/axis/TrendLabel.h"
#include "layout/paginate/charts/data/LabelText.h"
#include "layout/paginate/charts/data/ShownNumbers.h"
#include "layout/paginate/charts/parts/DataLabel.h"

namespace qox::Layout {

namespace {

using Place = ChartLabels::Place;

constexpr double kGap = 200;  // beyond the edge of a marker or box

// Stacked boxes take the label in their middle, since the next box of the stack begins at their
// end.
Place FindUsualPlace(const ChartSeries& series) {
  if (series.look == ChartSeries::Look::boxes)
    return series.stacking == ChartSeries::Stacking::none ? Place::outer_end : Place::middle;
  return series.fills_area ? Place::middle : Place::right;
}

// Draws the labels of one series. It keeps references to what it is given, so it must not outlive
// the chart, the series or the frame.
class LabelPainter {
public:
  LabelPainter(PaginationRun& run, const PreparedChart& chart, const PreparedSeries& series, const AxisFrame& frame)
      : m_run(run), m_chart(chart), m_series(series), m_frame(frame), m_places(chart, series, frame) {}

  void Draw() {
    const ChartSeries& model = *m_series.model;
    // Skips the points when neither the series nor one of its points can have labels. The label of
    // the trendline doesn't depend on this.
    if (model.labels || !model.own.empty())
      for (const PreparedPoint& point : m_series.points)
        if (const ChartLabels* labels = point.is_missing ? nullptr : FindLabels(model, point.point))
          DrawLabel(point, *labels);
    DrawTrendLabel(m_run, m_chart, m_series, m_places, m_frame.size);
  }

private:
  void DrawLabel(const PreparedPoint& point, const ChartLabels& labels) const {
    const bool has_box = m_series.model->look == ChartSeries::Look::boxes;
    const bool has_extent = has_box || m_series.model->fills_area;
    // Without an extent the base equals the end, so the middle between them, used below, is the
    // point itself.
    const Point end = m_places.FindEnd(point), base = has_extent ? m_places.FindBase(point) : end;
    if (!m_places.IsInPlot(end)) return;
    const std::string text = ComposeText(point, labels);
    if (text.empty()) return;
    const DataLabel label(m_run, m_chart.model, labels, text, m_frame.size.x / 5);
    const Vec size = label.GetSize();
    const Unit marker = has_extent ? 0 : GetMarkerSize(m_chart, *m_series.model, point.point, m_frame.plot);
    const double gap = kGap + std::abs(marker) / 2.0;
    // Places are worked out for the middle of the label, hence half its size plus the gap. A label
    // of 800 by 300 at a marker of 100 has a gap of 200 + 50 and moves by 650 sideways or 400 up
    // or down.
    const Point away{size.x / 2.0 + gap, size.y / 2.0 + gap};
    const Place place = labels.place == Place::usual ? FindUsualPlace(*m_series.model) : labels.place;
    const Point middle = has_box ? PlaceAtBox(place, base, end, away) : PlaceAtPoint(place, (base + end) * 0.5, away);
    label.Draw(m_run.drawing, label.Place(middle, m_frame.size));
  }

  std::string ComposeText(const PreparedPoint& point, const ChartLabels& labels) const {
    const PreparedAxis& along = m_chart.axes[m_series.along];
    std::string category;
    if (labels.shows_category)
      category =
          along.model->has_categories ? m_chart.ShowCategory(along, point.point) : AxisScale::Show(along, point.along);
    // Values are shown in the unit of their axis: 5000 with a unit of 1000 gives 5. Zero means no
    // unit and must not divide.
    const double unit = m_chart.axes[m_series.values].model->display_unit;
    return ComposeLabelText(labels, *m_series.model, category, unit > 0 ? point.value / unit : point.value);
  }

  // y grows downwards. Places meant for boxes, such as outer_end, leave the label on the point.
  static Point PlaceAtPoint(Place place, Point point, Point away) {
    switch (place) {
      case Place::left:
        return {point.x - away.x, point.y};
      case Place::right:
        return {point.x + away.x, point.y};
      case Place::above:
        return {point.x, point.y - away.y};
      case Place::below:
        return {point.x, point.y + away.y};
      default:
        return point;
    }
  }

  Point PlaceAtBox(Place place, Point base, Point end, Point away) const {
    // The sign tells which way the box grows from its base. With the base at y 500 and the end at
    // 700 it is -200, so the outer end lies below the box. A box without height counts as growing
    // upwards.
    const double way = m_places.IsLying() ? end.x - base.x : base.y - end.y;  // upwards or to the right
    const Point outwards =
        m_places.IsLying() ? Point{way < 0 ? -away.x : away.x, 0} : Point{0, way < 0 ? away.y : -away.y};
    switch (place) {
      case Place::outer_end:
        return end + outwards;
      case Place::inner_end:
        // Inside the box the same step is taken back from the end, or onwards from the base, so
        // the label keeps its gap to that edge.
        return end - outwards;
      case Place::inner_base:
        return base + outwards;
      default:
        return PlaceAtPoint(place, (base + end) * 0.5, away);
    }
  }

  PaginationRun& m_run;
  const PreparedChart& m_chart;
  const PreparedSeries& m_series;
  const AxisFrame& m_frame;
  const SeriesPlaces m_places;
};

}  // namespace

void DrawAxisLabels(PaginationRun& run, const PreparedChart& chart, const AxisFrame& frame) {
  for (const PreparedSeries& series : chart.series) LabelPainter(run, chart, series, frame).Draw();
}

}  // namespace qox::Layout
