/*
 * Paints the series of a chart with axes from back to front: areas, then boxes, error bars and
 * high-low lines, then lines with their markers, and trendlines on top. SeriesPainter works out
 * the places of each series once, and the layers read them by the index of the series, so m_places
 * must stay parallel to chart.series. It holds references only and is meant to live for a single
 * call.
 */
#include "layout/paginate/charts/axis/AxisSeries.h"

#include "layout/paginate/charts/axis/BoxSeries.h"
#include "layout/paginate/charts/axis/Decorations.h"
#include "layout/paginate/charts/axis/LineSeries.h"

namespace qox::Layout {

namespace {

class SeriesPainter {
public:
  SeriesPainter(Drawing& drawing, const PreparedChart& chart, const AxisFrame& frame)
      : m_drawing(drawing), m_chart(chart), m_frame(frame) {
    for (const PreparedSeries& series : chart.series) m_places.emplace_back(chart, series, frame);
  }

  void Draw() {
    m_drawing.BeginClip(m_frame.plot);
    ForEach([&](const PreparedSeries& series, const SeriesPlaces& places) {
      if (HasArea(series)) DrawArea(m_drawing, series, places);
    });
    for (const size_t i : OrderBoxes()) DrawBoxes(m_drawing, m_chart, m_chart.series[i], m_places[i]);
    ForEach(
        [&](const PreparedSeries& series, const SeriesPlaces& places) { DrawErrorBars(m_drawing, series, places); });
    DrawHighLow(m_drawing, m_chart, m_frame);
    m_drawing.EndClip();
    ForEach([&](const PreparedSeries& series, const SeriesPlaces& places) {
      // Areas and boxes are drawn by now, and get neither lines nor markers here.
      if (HasArea(series) || HasBoxes(series)) return;
      // The clip opens and closes anew for each series: its markers must be drawn outside of it,
      // yet below the lines of the next series.
      m_drawing.BeginClip(m_frame.plot);
      DrawLines(m_drawing, series, places);
      m_drawing.EndClip();
      DrawMarkers(m_drawing, m_chart, series, places, m_frame.plot);  // which are whole at the edge, too
    });
    m_drawing.BeginClip(m_frame.plot);
    ForEach(
        [&](const PreparedSeries& series, const SeriesPlaces& places) { DrawTrendline(m_drawing, series, places); });
    m_drawing.EndClip();
  }

private:
  // Where boxes overlap, those of a second axis lie above the others, and later ones above those before them.
  std::vector<size_t> OrderBoxes() const {
    std::vector<size_t> order;
    for (size_t i = 0; i < m_chart.series.size(); ++i)
      if (HasBoxes(m_chart.series[i])) order.push_back(i);
    // Sorts by the index of the value axis first, then by the address of the model, which stands
    // for the order of the series in the chart model.
    std::ranges::sort(order, {},
                      [this](size_t i) { return std::pair(m_chart.series[i].values, m_chart.series[i].model); });
    return order;
  }

  static bool HasBoxes(const PreparedSeries& series) { return series.model->look == ChartSeries::Look::boxes; }
  static bool HasArea(const PreparedSeries& series) { return series.model->fills_area && !HasBoxes(series); }

  void ForEach(const auto& draw) const {
    for (size_t i = 0; i < m_places.size(); ++i) draw(m_chart.series[i], m_places[i]);
  }

  Drawing& m_drawing;
  const PreparedChart& m_chart;
  const AxisFrame& m_frame;
  std::vector<SeriesPlaces> m_places;
};

}  // namespace

void DrawAxisSeries(PaginationRun& run, const PreparedChart& chart, const AxisFrame& frame) {
  SeriesPainter(run.drawing, chart, frame).Draw();
}

}  // namespace qox::Layout
