// A radar has a spoke for each category, on which all series have the same scale.
#include "layout/paginate/charts/axis/LineSeries.h"
#include "layout/paginate/charts/data/AxisScale.h"
#include "layout/paginate/charts/data/LabelText.h"
#include "layout/paginate/charts/parts/ChartPaint.h"
#include "layout/paginate/charts/parts/DataLabel.h"
#include "layout/paginate/charts/round/Circle.h"
#include "layout/paginate/charts/round/RoundCharts.h"

namespace qox::Layout {

namespace {

// Categories beyond this number get no spoke, ring corner or name, which bounds the loops over
// them.
constexpr uint32_t kMostSpokes = 1000;
constexpr double kGap = 100;  // between the tips and their names

// The constructor settles the scale, then the names, then the radius, and Draw only reads them.
// The axes of the first series serve for all of them, so there has to be one.
class Radar {
public:
  Radar(PaginationRun& run, const PreparedChart& chart, const RoundRoom& room)
      : m_run(run),
        m_chart(chart),
        m_around(chart.axes[chart.series[0].along]),
        m_values(chart.axes[chart.series[0].values]),
        m_size(room.chart),
        m_spokes(std::min(m_around.categories, kMostSpokes)),
        m_middle{room.area.x + room.area.width / 2.0, room.area.y + room.area.height / 2.0},
        m_radius(std::min(room.area.width, room.area.height) / 2.0) {
    // Its steps don't change when names take some of the room.
    const Unit line = GetLineHeight(run, GetChartFormat(run, chart.model, m_values.model->style));
    // This uses the full radius, before names shorten it. Find takes only a share of the radius
    // from the scale, so a later change of m_radius moves all places alike.
    m_scale = AxisScale(m_values, static_cast<Unit>(m_radius), line * 6 / 5);
    MakeNames();
    if (!room.is_stated) LeaveRoomForNames(room.area);
  }

  // What comes later lies over what came before: the grid is under the series, the spokes stay
  // visible on filled areas, and the texts are on top.
  void Draw() {
    if (m_spokes == 0 || m_radius <= 0) return;
    DrawRings(m_scale.GetSmallTicks(), m_values.model->small_grid);
    DrawRings(m_scale.GetTicks(), m_values.model->grid);
    for (const PreparedSeries& series : m_chart.series) DrawSeries(series);
    if (m_values.model->is_shown) DrawSpokes();
    for (const PreparedSeries& series : m_chart.series) DrawLabels(series);
    if (m_values.model->is_shown && m_values.model->labels != ChartAxis::Labels::none) WriteValues();
    WriteNames();
  }

private:
  struct Name {
    ChartLabel text;
    double angle = 0;
  };

  // With 5 spokes, spoke 2 is at 360 * 2 / 5 = 144 degrees. Spoke 0 is at 0, the top, where the
  // values are written. The lower bound keeps the division defined without categories.
  double GetAngle(double spoke) const { return 360 * spoke / std::max(m_spokes, 1u); }
  Point GetTip(double spoke) const { return m_middle + GetDirection(GetAngle(spoke)) * m_radius; }
  // The scale is that of an upright axis from the middle to the top.
  Point Find(double spoke, double value) const {
    // The place counts from the top of the axis, so 0.25 means three quarters of the radius.
    // Values outside the scale end at the middle or at the tip.
    const double part = std::clamp(1 - m_scale.GetPlace(value), 0.0, 1.0);
    return m_middle + GetDirection(GetAngle(spoke)) * (m_radius * part);
  }

  // When the axis hides its names, the list stays empty, and then neither LeaveRoomForNames nor
  // WriteNames has anything to do.
  void MakeNames() {
    if (!m_around.model->is_shown || m_around.model->labels == ChartAxis::Labels::none) return;
    const ResolvedFormat& format = GetChartFormat(m_run, m_chart.model, m_around.model->style);
    for (uint32_t i = 0; i < m_spokes; ++i) {
      std::string name = m_chart.ShowCategory(m_around, i);
      if (name.empty()) name = std::to_string(i + 1);
      ChartLabel text(m_run, format, name);
      const Unit widest = m_size.x / 4, line = std::max(GetLineHeight(m_run, format), 1);
      // The bounds are a quarter of the chart's width and the lines that fill a quarter of its
      // height, but at least one: 8000 high with lines of 500 gives 4.
      text.Fit(widest, static_cast<size_t>(std::max(m_size.y / 4 / line, 1)), widest);
      m_names.push_back({std::move(text), GetAngle(i)});
    }
  }

  // Between a tip and its name. The greatest value is written beside the first tip.
  double GetGap(const Name& name) const {
    // WriteValues centres a value on the height of its ring, so the one at the first tip reaches
    // above it. Half the height of the name is added for that. The comparison is exact because
    // GetAngle(0) is exactly 0.
    const bool has_value = name.angle == 0 && m_values.model->is_shown;
    return kGap + (has_value ? name.text.GetSize().y / 2.0 : 0);
  }

  // Finds the greatest radius at which each name, placed as WriteNames does it, stays in the room;
  // the two have to agree. In a room 10000 wide, a name straight to the side, 1000 wide with a way
  // of 500 and a gap of 100, leaves 5000 - 500 - 500 - 100 = 3900.
  void LeaveRoomForNames(Area room) {
    for (const Name& name : m_names) {
      const Vec size = name.text.GetSize();
      const Point out = GetDirection(name.angle), way = GetWayToBox(size, name.angle);
      const double gap = GetGap(name);
      const double across = room.width / 2.0 - std::abs(way.x) - size.x / 2.0 - gap;
      const double down = room.height / 2.0 - std::abs(way.y) - size.y / 2.0 - gap;
      // A spoke that is almost upright hardly moves its name sideways however long it is, so it
      // sets no bound there; the same goes for level ones and the height.
      if (std::abs(out.x) > 0.01) m_radius = std::min(m_radius, across / std::abs(out.x));
      if (std::abs(out.y) > 0.01) m_radius = std::min(m_radius, down / std::abs(out.y));
    }
    // Long names can't shrink the radar below two fifths of its full radius. They may then need
    // more room than there is, and WriteNames pushes them back into the chart.
    m_radius = std::max(m_radius, std::min(room.width, room.height) / 5.0);
  }

  void DrawRings(const std::vector<AxisTick>& ticks, const ChartLine& line) {
    if (!line.IsSeen()) return;
    Shape rings;
    for (const AxisTick& tick : ticks) {
      rings.MoveTo(ToPlace(Find(0, tick.value)));
      // The sides are straight from spoke to spoke, so a ring is a polygon. All rings are pieces
      // of one shape.
      for (uint32_t i = 1; i < m_spokes; ++i) rings.LineTo(ToPlace(Find(i, tick.value)));
      rings.Close();
    }
    SetLine(rings, line);
    AddShape(m_run.drawing, std::move(rings));
  }

  void DrawSpokes() {
    Shape spokes;
    for (uint32_t i = 0; i < m_spokes; ++i) spokes.MoveTo(ToPlace(m_middle)), spokes.LineTo(ToPlace(GetTip(i)));
    SetLine(spokes, m_values.model->line);
    AddShape(m_run.drawing, std::move(spokes));
  }

  void DrawSeries(const PreparedSeries& series) {
    const ChartSeries& model = *series.model;
    const auto& points = series.points;
    if (points.empty()) return;
    Shape shape;
    for (const PreparedPoint& point : points) {
      const Vec place = ToPlace(Find(point.along, point.to));
      point.begins_piece ? shape.MoveTo(place) : shape.LineTo(place);
    }
    // Only the ends matter here: whether the last category may be joined to the first one. With 6
    // categories, points 0 to 4 stay open if blanks are gaps, while points 0 and 5 are joined,
    // whatever is missing between them.
    const bool is_gap = m_chart.model.blanks == ChartBlanks::gap && !model.fills_area;
    const bool is_whole = points.front().point == 0 && points.back().point + 1 == m_around.categories;
    // The line goes to the first point itself, as closing the shape would lead back only to where
    // its last piece began.
    if (is_whole || !is_gap) shape.LineTo(ToPlace(Find(points[0].along, points[0].to)));
    if (model.fills_area) SetFill(shape, model.fill);
    if (model.look != ChartSeries::Look::markers) SetLine(shape, model.line);
    AddShape(m_run.drawing, std::move(shape));
    if (model.fills_area) return;
    for (const PreparedPoint& point : points)
      DrawMarker(m_run.drawing, FindMarker(model, point.point), Find(point.along, point.to));
  }

  // Neighbours that would say the same have one label together, and zeros have none.
  void DrawLabels(const PreparedSeries& series) {
    const std::vector<PreparedPoint>& points = series.points;
    const auto get_text = [&](const PreparedPoint& point) {
      const ChartLabels* labels = FindLabels(*series.model, point.point);
      return labels && point.value != 0
                 ? ComposeLabelText(*labels, *series.model, m_chart.ShowCategory(m_around, point.point), point.value)
                 : std::string();
    };
    for (size_t first = 0; first < points.size();) {
      const std::string text = get_text(points[first]);
      size_t end = first + 1;
      while (end < points.size() && points[end].value == points[first].value && get_text(points[end]) == text) ++end;
      // The circle has no end, so a run at the first point may continue the one at the last. For 5
      // 5 3 5 the first two get no label, as the last 5 has it for them.
      const bool goes_on = first == 0 && end < points.size() && points.back().value == points[0].value;
      // The label stands at the middle of the run, or at the earlier of two middles: points 2 to 5
      // give 2 + 3 / 2 = 3. If all points are alike, it stands at the first.
      const PreparedPoint& point = points[end - first == points.size() ? 0 : first + (end - first - 1) / 2];
      if (!text.empty() && !(goes_on && get_text(points.back()) == text)) DrawLabel(series, point, text);
      first = end;
    }
  }

  // The point must have labels. DrawLabels ensures this, since a text that isn't empty comes only
  // from a point with labels, and all points of a run give the same text.
  void DrawLabel(const PreparedSeries& series, const PreparedPoint& point, const std::string& text) {
    const DataLabel label(m_run, m_chart.model, *FindLabels(*series.model, point.point), text, m_size.x / 5);
    const Point place = Find(point.along, point.to);
    // The label goes outwards, past half the marker and half the usual gap: a marker of 200 gives
    // 100 + 50 = 150.
    const double angle = GetAngle(point.along),
                 gap = GetMarkerSize(m_chart, *series.model, point.point, {}) / 2.0 + kGap / 2;
    label.Draw(m_run.drawing,
               label.Place(place + GetDirection(angle) * gap + GetWayToBox(label.GetSize(), angle), m_size));
  }

  void WriteValues() {
    const ResolvedFormat& format = GetChartFormat(m_run, m_chart.model, m_values.model->style);
    Unit last = kMostUnits;
    for (const AxisTick& tick : m_scale.GetTicks()) {
      const ChartLabel text(m_run, format, AxisScale::Show(m_values, tick.value));
      const Vec size = text.GetSize(), place = ToPlace(Find(0, tick.value));
      // The distance is taken from the last value that was written, not from one left out. Texts
      // 300 high need 210 between them.
      if (std::abs(last - place.y) < size.y * 7 / 10) continue;  // the digits would meet
      last = place.y;
      text.Draw(m_run.drawing, {place.x - size.x - static_cast<Unit>(kGap), place.y - size.y / 2});
    }
  }

  // They never leave the chart. Of many names, those are left out that would lie on the one before.
  void WriteNames() {
    Area last;
    for (const Name& name : m_names) {
      const Vec size = name.text.GetSize();
      const Vec middle =
          ToPlace(m_middle + GetDirection(name.angle) * (m_radius + GetGap(name)) + GetWayToBox(size, name.angle));
      // The left and upper edges win: a name larger than the chart begins at 0 and hangs out at
      // the other side.
      const Area area{std::max(std::min(middle.x - size.x / 2, m_size.x - size.x), 0),
                      std::max(std::min(middle.y - size.y / 2, m_size.y - size.y), 0), size.x, size.y};
      const bool is_beside = area.x >= last.x + last.width || last.x >= area.x + area.width;
      if (!is_beside && area.y < last.y + last.height && last.y < area.y + area.height) continue;
      name.text.Draw(m_run.drawing, {area.x, area.y});
      last = area;
    }
  }

  PaginationRun& m_run;
  const PreparedChart& m_chart;
  const PreparedAxis &m_around, &m_values;
  const Vec m_size;
  // Set from m_around, so it must be declared after it.
  const uint32_t m_spokes;
  const Point m_middle;
  // Half the lesser side of the room at first; LeaveRoomForNames may shorten it, and nothing
  // changes it once the constructor is done.
  double m_radius;
  AxisScale m_scale;
  std::vector<Name> m_names;
};

}  // namespace

// The constructor reads the first series, so a chart without one is left out before.
void DrawRadar(PaginationRun& run, const PreparedChart& chart, const RoundRoom& room) {
  if (!chart.series.empty()) Radar(run, chart, room).Draw();
}

}  // namespace qox::Layout
