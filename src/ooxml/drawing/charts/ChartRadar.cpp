/*
 * Draws one group as a radar: a spoke for each category, rings at the marks of the scale, and the
 * series as outlines or filled shapes around the middle. The constructor picks the axes, fits the
 * radius to the names around it, and then chooses a scale for that radius. Draw goes from grid and
 * spokes over the series to the texts, so that these stay readable. At turns the number of a spoke
 * and a place from 0 to 1 on the scale into a point.
 */
#include "ooxml/drawing/charts/ChartRadar.h"

#include <algorithm>
#include <numbers>

#include "ooxml/drawing/charts/ChartScale.h"
#include "ooxml/drawing/charts/ChartTexts.h"

namespace qox::OOXML {

namespace {

using Layout::Justification;
using Room = ChartCanvas::Room;

class RadarPlot {
public:
  RadarPlot(const ChartData& chart, const ChartGroup& group, const Room& room, ChartCanvas& canvas)
      : m_group(group), m_canvas(canvas), m_names(NameCategories(group)) {
    // The axes are copied. If the group names none of a sort, the default one stays, which is
    // shown but has no grid.
    for (const ChartAxis& axis : chart.axes)
      if (std::ranges::find(group.axes, axis.id) != group.axes.end()) (axis.has_values ? m_values : m_around) = axis;
    double widest = 0;
    for (const std::string& name : m_names) widest = std::max(widest, GuessSize(name, m_around.text).x);
    const double line = GetLineHeight(m_around.text) + kChartGap;
    m_middle = {room.x + room.width / 2, room.y + room.height / 2};
    // Names may take a third of the width on either side at the utmost. In a room of 300 by 200,
    // where name and gap need 120 and a line with its gap 15, the radius is the lesser of 150 -
    // 100 and 100 - 15, so 50.
    m_radius =
        std::max(std::min(room.width / 2 - std::min(widest + kChartGap, room.width / 3), room.height / 2 - line), 1.0);

    // Both begin at 0, so the scale has zero on it, and missing values change nothing.
    double least = 0, most = 0;
    for (const ChartSeries& series : group.series)
      for (const auto& value : series.values)
        least = std::min(least, value.value_or(0)), most = std::max(most, value.value_or(0));
    constexpr double kMostSteps = 10;
    // A radius of 60 with lines of 10 has room for 60 / 15 = 4 steps.
    const double steps = std::clamp(m_radius / (1.5 * GetLineHeight(m_values.text)), 2.0, kMostSteps);
    m_scale = ChartScale(m_values, least, most, true, steps);
  }

  void Draw() const {
    if (m_values.has_grid)
      for (const double mark : m_scale.GetMarks()) DrawRing(mark);
    for (size_t i = 0; i < m_names.size() && m_values.is_shown; ++i)
      m_canvas.DrawLine(m_middle, At(i, 1), m_values.line);
    for (const ChartSeries& series : m_group.series) m_group.is_filled ? Fill(series) : DrawLines(series);
    for (const ChartSeries& series : m_group.series)
      if (!series.labels.IsEmpty()) WriteLabels(series);
    if (m_values.is_shown && m_values.has_labels) WriteValues();
    if (m_around.is_shown && m_around.has_labels) WriteNames();
  }

private:
  // Spoke 0 points up and the others follow clockwise: of four, the second points right. The
  // number after the last spoke gives the first again, which closes rings and lines.
  Point At(size_t spoke, double place) const {
    const double angle = 2 * std::numbers::pi * double(spoke) / double(m_names.size());
    return m_middle + Point{std::sin(angle), -std::cos(angle)} * (m_radius * place);
  }

  void DrawRing(double mark) const {
    std::vector<Point> ring;
    for (size_t i = 0; i <= m_names.size(); ++i) ring.push_back(At(i, m_scale.GetPlace(mark)));
    m_canvas.DrawLine(ring, m_values.grid);
  }

  // A series may be shorter than the list of names; what it lacks counts as a gap.
  static std::optional<double> GetValue(const ChartSeries& series, size_t point) {
    return point < series.values.size() ? series.values[point] : std::nullopt;
  }

  // A gap is drawn at the place of zero here, as a filled shape needs a corner on each spoke.
  void Fill(const ChartSeries& series) const {
    std::vector<Point> corners;
    for (size_t i = 0; i < m_names.size(); ++i)
      corners.push_back(At(i, m_scale.GetPlace(GetValue(series, i).value_or(0))));
    m_canvas.FillArea(corners, series.fill, series.line);
  }

  void DrawLines(const ChartSeries& series) const {
    std::vector<Point> line;
    // Gaps break the line, also where it closes. Of three spokes with the values 1, none, 3, the
    // first point stands alone, and a second line runs from the third spoke back to the first.
    for (size_t i = 0; i <= m_names.size(); ++i) {  // the last one is the first one again
      const std::optional<double> value = GetValue(series, i % m_names.size());
      if (value) line.push_back(At(i, m_scale.GetPlace(*value)));
      if (value && i < m_names.size()) continue;
      m_canvas.DrawLine(line, series.line);
      if (series.has_marks)
        for (const Point point : line) m_canvas.FillCircle(point, 2.5 * Layout::kUnitsPerPoint, series.fill);
      line.clear();
    }
  }

  void WriteLabels(const ChartSeries& series) const {
    for (size_t i = 0; i < series.values.size(); ++i) {
      if (!series.values[i]) continue;
      const std::string text = MakeLabel(series, i, 0);
      const Point place = At(i, m_scale.GetPlace(*series.values[i])), size = GuessSize(text, series.labels.text);
      m_canvas.Write(text, series.labels.text, {place.x - size.x, place.y - size.y - kChartGap / 2, 2 * size.x, size.y},
                     Justification::center);
    }
  }

  // The numbers stand left of the upright spoke, ending one gap before it.
  void WriteValues() const {
    const std::string& format =
        m_values.number_format.empty() ? m_group.series.front().number_format : m_values.number_format;
    const double line = GetLineHeight(m_values.text);
    for (const double mark : m_scale.GetMarks()) {
      const Point place = At(0, m_scale.GetPlace(mark));
      m_canvas.Write(ShowNumber(mark, format), m_values.text,
                     {place.x - kChartGap - m_radius, place.y - line / 2, m_radius, line}, Justification::end);
    }
  }

  // Of many names, those are left out that would lie on the one before.
  void WriteNames() const {
    // The sine of half a turn isn't exactly 0 in floating point, so spokes that point up or down
    // are found with some tolerance. Their names are centred above or below the tip.
    constexpr double kUpright = 0.01;  // of the radius
    const double line = GetLineHeight(m_around.text);
    Room last;
    for (size_t i = 0; i < m_names.size(); ++i) {
      const Point tip = At(i, 1), away = tip - m_middle;
      const double width = GuessSize(m_names[i], m_around.text).x;
      const bool is_upright = std::abs(away.x) < kUpright * m_radius, is_left = away.x < 0;
      Room room{is_left ? tip.x - kChartGap - width : tip.x + kChartGap, tip.y - line / 2, width, line};
      if (is_upright)
        room.x = tip.x - width / 2, room.y = away.y < 0 ? tip.y - kChartGap / 2 - line : tip.y + kChartGap / 2;
      if (i > 0 && Hides(room, last)) continue;
      // Kept before the room is widened, so the next name is compared with the guessed size, not
      // the doubled one. Names left out don't count.
      last = room;
      // Moves the room so that doubling it keeps the edge or the middle by which the text is held.
      room.x -= is_upright ? width / 2 : is_left ? width : 0;  // the text may be wider than guessed
      room.width *= 2;
      m_canvas.Write(m_names[i], m_around.text, room,
                     is_upright ? Justification::center
                     : is_left  ? Justification::end
                                : Justification::start);
    }
  }

  // Names may share up to half a line of height before they count as hiding each other; beyond
  // that, their widths decide.
  static bool Hides(const Room& one, const Room& other) {
    return std::abs(one.y - other.y) < one.height / 2 && one.x < other.x + other.width && other.x < one.x + one.width;
  }

  const ChartGroup& m_group;
  ChartCanvas& m_canvas;
  const std::vector<std::string> m_names;
  ChartAxis m_values, m_around;
  ChartScale m_scale;
  Point m_middle;
  double m_radius = 1;
};

}  // namespace

void DrawRadar(const ChartData& chart, const ChartGroup& group, const Room& room, ChartCanvas& canvas) {
  RadarPlot(chart, group, room, canvas).Draw();
}

}  // namespace qox::OOXML
