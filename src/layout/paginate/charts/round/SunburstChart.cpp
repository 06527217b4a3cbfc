/*
 * Draws a sunburst as rings around one middle, a ring for each level, from the inside out.
 * BuildSunburstLevels gives the segments with their shares of the circle; each becomes a sector,
 * followed by its label if it has one. Fills, lines and labels come from the first series alone.
 */
#include "layout/paginate/charts/data/LabelText.h"
#include "layout/paginate/charts/data/SunburstLevels.h"
#include "layout/paginate/charts/parts/ChartPaint.h"
#include "layout/paginate/charts/parts/DataLabel.h"
#include "layout/paginate/charts/round/Circle.h"
#include "layout/paginate/charts/round/RoundCharts.h"

namespace qox::Layout {

namespace {

class Sunburst {
public:
  Sunburst(PaginationRun& run, const PreparedChart& chart, const RoundRoom& room)
      : m_run(run),
        m_chart(chart),
        m_size(room.chart),
        m_middle{room.area.x + room.area.width / 2.0, room.area.y + room.area.height / 2.0},
        m_radius(std::min(room.area.width, room.area.height) / 2.0) {}

  void Draw() {
    const auto levels = BuildSunburstLevels(m_chart);
    const double hole = std::clamp(m_chart.model.hole / 100, 0.0, 0.95);
    // The levels share what the hole leaves: a radius of 1000, a hole of 20 and two levels give
    // rings from 200 to 600 and from 600 to 1000.
    const double width = (1 - hole) * m_radius / double(std::max<size_t>(levels.size(), 1));
    double inner = hole * m_radius;
    for (const auto& level : levels) {
      // A segment without a name isn't drawn, but its place stays empty, as the others have their
      // own angles.
      for (const SunburstSegment& segment : level)
        if (!segment.name.empty()) DrawSegment(segment, inner, inner + width);
      inner += width;
    }
  }

private:
  void DrawSegment(const SunburstSegment& segment, double inner, double outer) {
    const ChartSeries& series = *m_chart.series[0].model;
    // Begin and value are shares of a whole turn, so a value of 0.25 sweeps 90 degrees.
    const double begin = m_chart.model.first_angle + segment.begin * 360, sweep = segment.value * 360;
    Shape shape = MakeSector(m_middle, inner, outer, begin, sweep);
    const ChartPoint* own = FindPoint(series.own, segment.point);
    SetFill(shape, series.fill.gradient ? series.fill : segment.fill);
    SetLine(shape, own && own->line ? *own->line : series.line);
    AddShape(m_run.drawing, std::move(shape));
    if (const ChartLabels* labels = FindLabels(series, segment.point))
      DrawLabel(*labels, segment, begin + sweep / 2, inner, outer);
  }

  // Along the radius, so that it is read from the left
  void DrawLabel(const ChartLabels& labels, const SunburstSegment& segment, double angle, double inner, double outer) {
    const ChartSeries& series = *m_chart.series[0].model;
    const std::string text = ComposeLabelText(labels, series, segment.name, segment.sum);
    if (text.empty()) return;
    DataLabel label(m_run, m_chart.model, labels, text, static_cast<Unit>(outer - inner));
    // The room across the text is the arc halfway through the ring, but at most the diameter
    // there, hence the 2. Higher labels are left out.
    const double arc = (inner + outer) / 2 * std::min(segment.value * 2 * std::numbers::pi, 2.0);
    if (label.GetSize().y > arc) return;
    angle = std::fmod(angle, 360);
    // At 100 degrees the text is turned by 10, at 280 by 10 as well, so it's never upside down on
    // the left half.
    label.Turn(angle > 180 ? angle - 270 : angle - 90);
    const Point middle = m_middle + GetDirection(angle) * ((inner + outer) / 2);
    // A full circle without a hole has its label in the middle; the bound allows for rounding.
    label.Draw(m_run.drawing, label.Place(segment.value > 0.9999 && inner == 0 ? m_middle : middle, m_size));
  }

  PaginationRun& m_run;
  const PreparedChart& m_chart;
  const Vec m_size;
  const Point m_middle;
  const double m_radius;
};

}  // namespace

void DrawSunburst(PaginationRun& run, const PreparedChart& chart, const RoundRoom& room) {
  if (!chart.series.empty()) Sunburst(run, chart, room).Draw();
}

}  // namespace qox::Layout
