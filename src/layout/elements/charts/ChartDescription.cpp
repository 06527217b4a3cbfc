/*
 * Fills a chart from a JSON description, either as a new one that first gets a usual look, or as
 * one that exists and keeps what the description doesn't mention. FillChart decides which it is,
 * and ChartFiller then works through title, theme, categories and series. The theme must come
 * before the series, because their colours are looked up in the list that it sets. Series are
 * never added here: the model must have them already.
 */
#include "layout/elements/charts/ChartDescription.h"

#include "layout/elements/Paragraph.h"
#include "layout/elements/boxes/Box.h"
#include "layout/elements/charts/ChartColors.h"

namespace qox::Layout {

namespace {

using Kind = ChartSeries::Kind;
using Trend = ChartTrendline::Kind;

// With 40 units to a point, this is 5 by 3.5 inches.
constexpr Vec kUsualSize{14400, 10080};
constexpr uint32_t kGrey = 0xFFC4C4C4;
// Alpha values: 200 and 128 of 255, so about 78% and half opaque.
constexpr uint32_t kBoxOpacity = 0xC8, kTrendOpacity = 0x80;

struct Theme {
  const char* name;
  std::array<uint32_t, 8> colors;
};
constexpr Theme kThemes[] = {
    {"vivid", {0xFFFF0000, 0xFFFF7F00, 0xFFFFFF00, 0xFF00FF00, 0xFF0000FF, 0xFF4B0082, 0xFF8B00FF, 0xFFFF1493}},
    {"pastel", {0xFFFFB3BA, 0xFFFFDFBA, 0xFFFFFBAA, 0xFFBAFFC9, 0xFFBAE1FF, 0xFFE2BAFF, 0xFFFFC4E1, 0xFFD5E8D4}},
    {"grayscale", {0xFF2E2E2E, 0xFF595959, 0xFF8C8C8C, 0xFFBFBFBF, 0xFFE6E6E6, 0xFFCCCCCC, 0xFF404040, 0xFF737373}},
    {"nature", {0xFF2E8B57, 0xFF3CB371, 0xFF66CDAA, 0xFF8FBC8F, 0xFF556B2F, 0xFF6B8E23, 0xFFBDB76B, 0xFFF0E68C}},
    {"sunset", {0xFFFF6F61, 0xFFFFB347, 0xFFFFE156, 0xFFF9C74F, 0xFF90BE6D, 0xFF43AA8B, 0xFF577590, 0xFF6A0572}}};

// Replaces the alpha value and doesn't multiply it: 0xFF4472C4 with 0x80 gives 0x804472C4.
uint32_t SetOpacity(uint32_t color, uint32_t opacity) { return (color & 0xFFFFFF) | opacity << 24; }

// Calls `add` with each value of {"data": [...]}; without such a list, nothing is told.
bool ReadList(const JSONValue& entry, StringRef key, const auto& begin, const auto& add) {
  const JSONValue::Array* list = entry.Get(key).Get("data").GetArray();
  if (!list) return false;
  // Runs only once a list is found. So a missing key leaves the old values alone, while an empty
  // list clears them where `begin` does so.
  begin();
  // Entries beyond the limit are ignored.
  const uint32_t count = std::min(static_cast<uint32_t>(list->size()), kMostChartPoints);
  for (uint32_t i = 0; i < count; ++i) add(i, (*list)[i]);
  return true;
}

// Infinite values and those that are no numbers become 0, so that later points keep their
// positions. True also for an empty list.
bool ReadNumbers(const JSONValue& entry, StringRef key, ChartNumbers& into) {
  return ReadList(
      entry, key, [&] { into.clear(); },
      [&](uint32_t point, const JSONValue& value) {
        into.push_back({point, std::isfinite(value.GetDouble()) ? value.GetDouble() : 0});
      });
}

// Keeps the list sorted by point, which the binary search needs. With points 1 and 4 there, asking
// for 2 inserts it between them, and asking for 4 finds the old one. The reference holds only
// until the next insertion.
ChartPoint& GetOwn(ChartSeries& series, uint32_t point) {
  const auto place = std::ranges::lower_bound(series.own, point, {}, &ChartPoint::point);
  if (place != series.own.end() && place->point == point) return *place;
  ChartPoint own;
  own.point = point;
  return *series.own.insert(place, std::move(own));
}

class ChartFiller {
public:
  ChartFiller(Chart& chart, bool is_new, const JSONValue& description)
      : m_chart(chart), m_model(chart.model), m_is_new(is_new), m_description(description) {}

  void Fill() {
    if (m_is_new) SetUsualLook();
    AddTitle(m_description.Get("title").GetStringRef());
    SetTheme(m_description.Get("theme").GetStringRef());
    const JSONValue data = m_description.Get("data");
    NameCategories(data);
    const JSONValue series = data.Get("series");
    // Entries and series are matched by position, and what either has more is left out. An entry
    // that is no object is skipped, but still counts, so that those behind it keep their series.
    for (uint32_t i = 0; i < std::min<size_t>(series.ArraySize(), m_model.series.size()); ++i)
      if (series.GetAt(i).GetDict()) FillSeries(series.GetAt(i), m_model.series[i], i);
    // A theme alone doesn't reach the colours that existing series already state, so they are set
    // anew.
    if (series.ArraySize() == 0 && !m_is_new && !m_description.Get("theme").GetStringRef().empty()) Recolor();
    if (m_is_new && m_model.series.size() > 1) m_model.hole = 40;
  }

private:
  void SetUsualLook() {
    m_model.line = {kGrey, 30};
    // Axes 1 and 2 are partners of each other, hence 3 - id, and the first has the categories.
    // Axes that exist already only get the grid.
    for (const uint32_t id : {1, 2}) {
      auto axis = std::ranges::find(m_model.axes, id, &ChartAxis::id);
      if (axis == m_model.axes.end()) {
        // Inserting may move the list in memory, so the iterator must be taken anew.
        axis = m_model.axes.emplace(axis);
        axis->id = id, axis->partner = 3 - id, axis->has_categories = id == 1;
      }
      axis->grid = {kGrey, 30};
    }
    m_model.legend.Own().side = ChartLegend::Side::bottom;
    const StringRef kind = m_description.Get("chartType").GetStringRef();
    // A kind that is missing or unknown gives columns.
    m_kind = kind.EqualsIgnoreCase("pie") ? Kind::pie : kind.EqualsIgnoreCase("radar") ? Kind::radar : Kind::columns;
  }

  void AddTitle(StringRef text) {
    if (text.empty()) return;
    Element* box = m_chart.First();
    // The number of the title's box counts the children of the chart from 1, and 0 means none. For
    // 3 this goes on twice from the first child.
    for (uint32_t i = 1; i < m_model.title.box && box; ++i) box = box->Next();
    if (m_model.title.box == 0 || !box) {
      m_model.title.box = 1;
      // Counts before the box is added: with two children there, the new one is number 3.
      for (const Element* child = m_chart.First(); child; child = child->Next()) ++m_model.title.box;
      box = &m_chart.Add<Box>();
    }
    const auto style = m_model.style ? m_model.style : std::make_shared<Style>();
    static_cast<Box*>(box)->Add<Paragraph>(style).Add<TextRun>(text.ToStdString(), style);
  }

  void SetTheme(StringRef name) {
    // An unknown name matches nothing and leaves the colours as they are.
    for (const Theme& theme : kThemes)
      if (name.EqualsIgnoreCase(theme.name)) m_model.colors.assign(theme.colors.begin(), theme.colors.end());
  }

  void NameCategories(const JSONValue& data) {
    if (m_model.series.empty()) return;
    // The categories belong to the axis that the first series takes its names from; without a
    // series or that axis they are dropped.
    const auto axis = std::ranges::find(m_model.axes, m_model.series[0].names_axis, &ChartAxis::id);
    if (axis == m_model.axes.end()) return;
    // Days are cleared too, so that old dates don't stay beside the new names. One empty list of
    // names must be there before the first is added to it.
    ReadList(
        data, "categories", [&] { axis->days.clear(), axis->names = {{}}; },
        [&](uint32_t point, const JSONValue& name) {
          axis->names[0].push_back({point, name.GetString()});
        });
  }

  void FillSeries(const JSONValue& entry, ChartSeries& series, uint32_t number) {
    series.number = number;
    if (m_is_new) series.kind = m_kind;
    // The number of points changes only together with the values.
    if (ReadNumbers(entry, "data", series.values)) series.points = static_cast<uint32_t>(series.values.size());
    ReadNumbers(entry, "dataDomain", series.across);
    ReadNumbers(entry, "markerSize", series.sizes);
    // The name comes as a list as well, of which the first entry counts.
    ReadList(
        entry, "name", [&] { series.name.clear(); },
        [&](uint32_t place, const JSONValue& name) {
          if (place == 0) series.name = name.GetString();
        });
    // Nothing is cleared at the start, so points beyond the end of the list keep their labels.
    ReadList(
        entry, "labels", [] {},
        [&](uint32_t point, const JSONValue& text) { GetOwn(series, point).labels.Own().text = text.GetString(); });
    // Needs the kind and the name from above, since only columns get a trendline and its name is
    // made from that of the series.
    AddTrendline(entry, series, number);
    if (entry.Contains("line")) {
      const uint32_t color = GetPointColor(m_model, number);
      // Radar series are drawn as lines even if the entry says false. Without the key, neither
      // look nor colour changes.
      if (series.kind == Kind::radar || entry.Get("line").GetBool())
        series.look = ChartSeries::Look::line, series.line.color = color;
      else
        series.fill = {SetOpacity(color, kBoxOpacity), {}};
    }
    // Without this key, labels stay as they are; false takes them away.
    if (!entry.Contains("showLabels")) return;
    for (ChartPoint& own : series.own) own.labels.reset();
    series.labels.reset();
    if (entry.Get("showLabels").GetBool()) series.labels.Own().shows_value = true;
  }

  void AddTrendline(const JSONValue& entry, ChartSeries& series, uint32_t number) {
    constexpr std::pair<const char*, Trend> kKinds[] = {
        {"Exp", Trend::exponential},          {"Linear", Trend::linear},   {"Log", Trend::logarithmic},
        {"MovingAvg", Trend::moving_average}, {"Poly", Trend::polynomial}, {"Power", Trend::power}};
    if (series.kind != Kind::columns) return;
    for (const auto& [name, kind] : kKinds) {
      // A type that is missing or unknown matches none, and a trendline that exists then stays.
      if (!entry.Get("trendlineType").GetStringRef().EqualsIgnoreCase(name)) continue;
      ChartTrendline& trendline = series.trendline.Own();
      trendline.kind = kind, trendline.name = series.name + " (Trend)";
      // The colour of the series, but half transparent, so that both can be told apart.
      trendline.line.color = SetOpacity(GetPointColor(m_model, number), kTrendOpacity);
      trendline.line.dashes = {160, 120};
      trendline.shows_equation = entry.Get("showTrendlineEq").GetBool();
    }
  }

  void Recolor() {
    for (uint32_t i = 0; i < m_model.series.size(); ++i) {
      ChartSeries& series = m_model.series[i];
      const uint32_t color = GetPointColor(m_model, i);
      // Only the colour that the look uses is changed, so that lines stay lines.
      if (series.look == ChartSeries::Look::line)
        series.line.color = color;
      else
        series.fill = {SetOpacity(color, kBoxOpacity), {}};
    }
  }

  Chart& m_chart;
  ChartModel& m_model;
  const bool m_is_new;
  const JSONValue& m_description;
  Kind m_kind = Kind::columns;
};

}  // namespace

void FillChart(Chart& chart, Vec& size, const JSONValue& description) {
  // A chart that has series but no width or height counts as new, too. The caller then gets the
  // usual size back in `size`, even if one side was given.
  const bool is_new = size.x == 0 || size.y == 0 || chart.model.series.empty();
  if (is_new) size = kUsualSize;
  ChartFiller(chart, is_new, description).Fill();
}

}  // namespace qox::Layout
