// Boxes of one category, with the width w each, a gap of g percent of that between two categories, and an overlap of o
// percent, fill the band of a category:  band = w ((n - 1) (1 - o / 100) + 1 + g / 100)
#include "layout/paginate/charts/axis/SeriesPlaces.h"

namespace qox::Layout {

SeriesPlaces::SeriesPlaces(const PreparedChart& chart, const PreparedSeries& series, const AxisFrame& frame)
    : m_plot(frame.plot),
      m_along(&frame.scales[series.along]),
      m_values(&frame.scales[series.values]),
      m_is_lying(chart.axes[series.along].is_upright),
      m_is_mirrored(series.is_mirrored),
      m_is_stacked(series.model->stacking != ChartSeries::Stacking::none) {
  m_base = Scale(FindCrossing(chart.axes[series.along], chart.axes[series.values], *m_values));
  if (series.model->look != ChartSeries::Look::boxes) return;
  const double band = m_along->GetStep() * (m_is_lying ? m_plot.height : m_plot.width);
  const double step = 1 - series.overlap / 100;
  m_box_width = band / ((series.clusters - 1) * step + 1 + series.gap / 100);
  m_box_shift = (series.cluster - (series.clusters - 1) / 2.0) * step * m_box_width;
  if (m_along->BeginsAtEnd()) m_box_shift = -m_box_shift;
}

double SeriesPlaces::ScaleAlong(double place) const {
  return m_is_lying ? m_plot.y + place * m_plot.height : m_plot.x + place * m_plot.width;
}

double SeriesPlaces::Scale(double place) const {
  if (m_is_mirrored) place = 1 - place;
  return m_is_lying ? m_plot.x + place * m_plot.width : m_plot.y + place * m_plot.height;
}

Point SeriesPlaces::FindBase(const PreparedPoint& point) const {
  return Join(GetBoxMiddle(point.along), m_is_stacked ? GetValue(point.from) : m_base);
}

bool SeriesPlaces::IsInPlot(Point place) const {
  return place.x >= m_plot.x - 1 && place.x <= m_plot.x + m_plot.width + 1 && place.y >= m_plot.y - 1 &&
         place.y <= m_plot.y + m_plot.height + 1;
}

}  // namespace qox::Layout
