/*
 * Reads the XML of a chart into a ChartData and fills in usual values where the XML is silent.
 * ChartReader first settles the common text format and the style, as titles, axes, series and
 * labels build on them, then reads the plot area with its axes and groups, and last the title and
 * legend, which look at the groups. Numbers and names come from the points stored in the file,
 * found by FindData and read by ReadPoints. A chart without a plot area, or without a known group
 * that has series, is refused.
 */
#include "ooxml/drawing/charts/ChartData.h"

#include "base/core/Exception.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "io/schema/office/c.h"
#include "io/schema/office/c14.h"
#include "ooxml/drawing/charts/ChartTexts.h"
#include "ooxml/drawing/charts/SeriesColors.h"
#include "ooxml/drawing/objects/FlowShapeProperties.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/values/Record.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
namespace c = XML::c;
namespace tok = XML::tok;
using Kind = ChartGroup::Kind;
using Stacking = ChartGroup::Stacking;
using XML::Node;

constexpr uint32_t kMostPoints = 10000;  // of a series
constexpr uint32_t kMostSeries = 255;    // of a chart, as office programs have it
constexpr uint32_t kGray = 0xFF868686;   // of axes that say nothing
constexpr uint32_t kLightGray = 0xFFD9D9D9;

// A missing element and a missing attribute both give nothing, so callers choose one default for
// the two cases.
template <class T>
std::optional<T> ReadValue(const Node* parent, XML::Name name, XML::Attribute<T> attribute) {
  const Node* child = Descend(parent, name);
  return child ? child->Get(attribute) : std::nullopt;
}

// An element without a value says yes.
bool IsOn(const Node* parent, XML::Name name) {
  // A missing element says no.
  const Node* child = Descend(parent, name);
  return child && child->Get(c::Boolean::val).value_or(true);
}

// Texts of points by their numbers. The cache of a reference and written values look the same.
std::vector<std::string> ReadPoints(const Node* data) {
  // Gaps stay as empty texts, so a text keeps the place its number states: points 0 and 2 give
  // three texts, the middle one empty. If a number comes twice, the later point wins.
  std::vector<std::string> points;
  for (const Node* point = data ? data->First() : nullptr; point; point = point->Next()) {
    if (point->GetName() != c::el::pt) continue;
    const uint32_t index = point->Get(c::NumVal::idx).value_or(0);
    const Node* text = point->Child(c::el::v);
    // The number comes from the file and sets the size of the vector below. Without the limit a
    // single point could ask for billions of texts.
    if (index >= kMostPoints || !text) continue;
    if (points.size() <= index) points.resize(index + 1);
    points[index] = text->Text().ToStdString();
  }
  return points;
}

const Node* FindData(const Node* source) {
  // The first source found wins. Of categories in several levels this is the innermost level; the
  // outer ones follow as its siblings, which AddGroups goes through.
  for (const Node* data :
       {Descend(source, c::el::strRef, c::el::strCache), Descend(source, c::el::numRef, c::el::numCache),
        Descend(source, c::el::multiLvlStrRef, c::el::multiLvlStrCache, c::el::lvl), Descend(source, c::el::strLit),
        Descend(source, c::el::numLit)})
    if (data) return data;
  return nullptr;
}

// Groups of categories, and groups of those, have their names in front of the first category.
void AddGroups(const Node* level, std::vector<std::string>& categories) {
  constexpr int kMostLevels = 10;
  for (int i = 0; level && i < kMostLevels; ++i, level = level->Next()) {
    const std::vector<std::string> groups = ReadPoints(level);
    // A group is named just at its first category: with "2023" at 0 and "2024" at 2, Jan, Feb, Mar
    // become "2023 Jan", "Feb", "2024 Mar". Outer levels come later and so end up further in
    // front. Names beyond the last category are dropped.
    for (size_t first = 0; first < std::min(groups.size(), categories.size()); ++first)
      if (!groups[first].empty()) categories[first] = groups[first] + ' ' + categories[first];
  }
}

std::vector<std::string> ReadCategories(const Node* source) {
  const Node* data = FindData(source);
  std::vector<std::string> categories = ReadPoints(data);
  if (data && data->GetName() == c::el::lvl) AddGroups(data->Next(), categories);
  const Node* code = Descend(data, c::el::formatCode);
  if (!code) return categories;
  // Categories that are numbers, such as dates, are shown in the format of their source. Text that
  // doesn't parse as a finite number stays as it is.
  for (std::string& category : categories)
    if (double number; StringRef(category).ParseDouble(&number) && std::isfinite(number))
      category = ShowNumber(number, code->Text());
  return categories;
}

std::vector<std::optional<double>> ReadNumbers(const Node* source) {
  std::vector<std::optional<double>> numbers;
  for (const std::string& text : ReadPoints(FindData(source))) {
    double number;
    // Gaps, words and infinite values become empty entries instead of being skipped. Otherwise
    // later values would move to the wrong category.
    const bool is_number = !text.empty() && StringRef(text).ParseDouble(&number) && std::isfinite(number);
    numbers.push_back(is_number ? std::optional(number) : std::nullopt);
  }
  return numbers;
}

std::string ReadFormat(const Node* source) {
  const Node* data = FindData(source);
  const Node* code = Descend(data, c::el::formatCode);
  return code ? code->Text().ToStdString() : std::string();
}

// Newer files state the number plus 100. The plain one is for older programs then.
uint32_t ReadStyle(const Node& space) {
  constexpr uint32_t kNewer = 100;
  // 102 means style 2. A number up to 100, or none, leaves the choice to the plain style and then
  // to the usual one.
  const uint32_t newer = ReadValue(&space, XML::c14::el::style, XML::c14::Style::val).value_or(0);
  return newer > kNewer ? newer - kNewer : ReadValue(&space, c::el::style, c::Style::val).value_or(kUsualChartStyle);
}

// The letters of a text body, each paragraph in a line. None, if it has no runs.
std::optional<std::string> ReadLetters(const Node& body) {
  std::string letters;
  // Tells a body without runs, which gives nothing, from one whose runs are empty, which gives an
  // empty text. Paragraphs before the first run add no line break: "Sales" and "2024" give
  // "Sales\n2024", but an empty paragraph in front adds nothing.
  bool has_runs = false;
  for (XML::Walk paragraphs(body); const Node* paragraph = paragraphs.Next();) {
    if (paragraph->GetName() != a::el::p) continue;
    if (has_runs) letters += '\n';
    for (XML::Walk runs(*paragraph); const Node* run = runs.Next();) {
      if (run->GetName() == a::el::pPr || run->GetName() == a::el::endParaRPr) continue;
      has_runs = true;
      if (run->GetName() == a::el::br) letters += '\n';
      if (const Node* text = run->Child(a::el::t)) letters += text->Text().ToStdString();
    }
  }
  return has_runs ? std::optional(letters) : std::nullopt;
}

// Good for one chart: m_series counts on through its groups and is not set back by Read.
class ChartReader {
public:
  ChartReader(const opc::Part& part, const ColorContext& colors) : m_part(part), m_colors(colors) {}

  ChartData Read(const Node& space) {
    ChartData chart;
    // ReadTitle takes the size from m_text without a check, so it must be set before anything else
    // is read. The names beginning with "+mn-" stand for the body fonts of the theme.
    m_text.size = 1000;
    m_text.latin = "+mn-lt", m_text.east_asian = "+mn-ea", m_text.complex = "+mn-cs";
    m_text = ReadText(&space, m_text);
    m_style = ReadStyle(space);
    const Node* look = space.Child(c::el::spPr);
    chart.fill = ReadFillOf(look, 0xFFFFFFFF);
    chart.border = ReadLine(look, {kLightGray, 30});
    const Node* content = space.Child(c::el::chart);
    const Node* area = Descend(content, c::el::plotArea);
    QOX_REQUIRE(area, "the chart shows nothing");
    ReadArea(*area, chart);
    // ReadArea skips unknown kinds and drops groups without series. ReadTitleAndLegend takes the
    // first group unchecked and relies on this line.
    QOX_REQUIRE(!chart.groups.empty(), "charts of this kind aren't drawn");
    ReadTitleAndLegend(*content, chart);
    return chart;
  }

private:
  // The format is taken by value, so what one element states doesn't leak into m_text, the base
  // for the others.
  FlowDmlRunProperties ReadText(const Node* parent, FlowDmlRunProperties text) const {
    const Node* format = Descend(parent, c::el::txPr, a::el::p, a::el::pPr, a::el::defRPr);
    if (format) Overlay(text, ReadTextProperties(*format, &m_part));
    return text;
  }

  uint32_t ReadFillOf(const Node* look, uint32_t otherwise) const {
    const auto fill = look ? FindFill(*look, &m_part) : std::nullopt;
    return fill ? GetPlainColor(*fill, m_colors) : otherwise;
  }

  ChartLine ReadLine(const Node* look, ChartLine line) const {
    const Node* stated = Descend(look, a::el::ln);
    if (!stated) return line;
    const FlowOutline outline = ReadOutline(*stated, &m_part);
    // Colour and width are replaced one by one: an outline that states just its width keeps the
    // usual colour.
    if (outline.fill) line.color = GetPlainColor(*outline.fill, m_colors);
    if (outline.width) line.width = ToUnits(*outline.width);
    return line;
  }

  ChartText ReadTitle(const Node& title, double scale) const {
    ChartText text;
    text.format = m_text;
    // Later statements win: first the scaled, bold text of the chart, then the title's own
    // properties, then those of its first rich paragraph. At 10 points and a scale of 1.8 a title
    // starts from 18 points.
    text.format.size = static_cast<int32_t>(*m_text.size * scale);
    text.format.bold = true;
    text.format = ReadText(&title, text.format);
    text.rich = Descend(&title, c::el::tx, c::el::rich);
    const std::optional<std::string> letters = text.rich ? ReadLetters(*text.rich) : std::nullopt;
    // A body without runs is dropped, so that the plain text or the usual title is written instead
    // of an empty body.
    if (!letters) text.rich = nullptr;
    text.plain = letters.value_or("");
    if (const Node* usual = Descend(text.rich, a::el::p, a::el::pPr, a::el::defRPr))
      Overlay(text.format, ReadTextProperties(*usual, &m_part));
    // Titles taken from cells: the texts of several cells are joined by spaces.
    for (const std::string& line : ReadPoints(FindData(title.Child(c::el::tx))))
      text.plain += (text.plain.empty() ? "" : " ") + line;
    return text;
  }

  void ReadTitleAndLegend(const Node& content, ChartData& chart) const {
    const ChartGroup& first = chart.groups.front();
    const bool is_alone = chart.groups.size() == 1 && first.series.size() == 1;
    if (const Node* title = content.Child(c::el::title)) {
      chart.title = ReadTitle(*title, 1.8);
      // A title without text is named after the series if the chart has a single one.
      if (chart.title.IsEmpty()) chart.title.plain = is_alone ? first.series.front().name : "Chart Title";
    }
    const Node* legend = content.Child(c::el::legend);
    if (!legend) return;
    chart.legend = ReadValue(legend, c::el::legendPos, c::LegendPos::val).value_or(tok::r);
    chart.legend_text = ReadText(legend, m_text);
    for (const Node* entry = legend->First(); entry; entry = entry->Next())
      if (entry->GetName() == c::el::legendEntry && IsOn(entry, c::el::delete_))
        chart.hidden_entries.insert(ReadValue(entry, c::el::idx, c::UnsignedInt::val).value_or(0));
  }

  void ReadArea(const Node& area, ChartData& chart) {
    chart.plot_fill = ReadFillOf(area.Child(c::el::spPr), 0);
    if (const Node* layout = Descend(&area, c::el::layout, c::el::manualLayout)) chart.plot = ReadPlace(*layout);
    for (XML::Walk walk(area); const Node* child = walk.Next();) {
      const XML::Name name = child->GetName();
      if (name == c::el::valAx || name == c::el::catAx || name == c::el::dateAx)
        chart.axes.push_back(ReadAxis(*child));
      else if (const std::optional<Kind> kind = FindKind(name))
        chart.groups.push_back(ReadGroup(*child, *kind));
    }
    // Makes sure that a group in the chart has a first series. Series beyond kMostSeries are not
    // read, so a late group can be empty too.
    std::erase_if(chart.groups, [](const ChartGroup& group) { return group.series.empty(); });
  }

  static std::optional<ChartPlace> ReadPlace(const Node& layout) {
    // What isn't stated reads as 0. A layout without width or height therefore fails the check
    // below and counts as none.
    const auto read = [&](XML::Name name) { return ReadValue(&layout, name, c::Double::val).value_or(0); };
    const ChartPlace place{read(c::el::x), read(c::el::y), read(c::el::w), read(c::el::h),
                           ReadValue(&layout, c::el::layoutTarget, c::LayoutTarget::val) != tok::inner};
    // Very small plots and those that leave the chart are refused; 1.01 leaves room for rounding.
    // A plot at 0.1 with a width of 0.95 ends at 1.05 and is ignored.
    const bool fits = place.x >= 0 && place.y >= 0 && place.width > 0.05 && place.height > 0.05 &&
                      place.x + place.width <= 1.01 && place.y + place.height <= 1.01;
    return fits ? std::optional(place) : std::nullopt;
  }

  ChartAxis ReadAxis(const Node& node) const {
    ChartAxis axis;
    axis.id = ReadValue(&node, c::el::axId, c::UnsignedInt::val).value_or(0);
    axis.has_values = node.GetName() == c::el::valAx;
    axis.side = ReadValue(&node, c::el::axPos, c::AxPos::val).value_or(axis.has_values ? tok::l : tok::b);
    axis.is_shown = !IsOn(&node, c::el::delete_);
    // Labels are left out just where the file says "none"; an axis that doesn't mention them has
    // them.
    axis.has_labels = ReadValue(&node, c::el::tickLblPos, c::TickLblPos::val) != tok::none;
    axis.meets_middle = ReadValue(&node, c::el::crossBetween, c::CrossBetween::val) == tok::midCat;
    const Node* scaling = node.Child(c::el::scaling);
    axis.is_reversed = ReadValue(scaling, c::el::orientation, c::Orientation::val) == tok::maxMin;
    axis.least = ReadValue(scaling, c::el::min, c::Double::val);
    axis.most = ReadValue(scaling, c::el::max, c::Double::val);
    axis.step = ReadValue(&node, c::el::majorUnit, c::AxisUnit::val);
    axis.log_base = ReadValue(scaling, c::el::logBase, c::LogBase::val);
    // A format linked to the source is not taken over, and number_format stays empty.
    if (const Node* format = node.Child(c::el::numFmt); format && !format->Get(c::NumFmt::sourceLinked).value_or(false))
      axis.number_format = format->Get(c::NumFmt::formatCode).value_or(StringRef()).ToStdString();
    axis.line = ReadLine(node.Child(c::el::spPr), {kGray, 30});
    if (const Node* grid = node.Child(c::el::majorGridlines)) {
      axis.has_grid = true;
      axis.grid = ReadLine(grid->Child(c::el::spPr), {kGray, 30});
    }
    axis.text = ReadText(&node, m_text);
    if (const Node* title = node.Child(c::el::title)) {
      axis.title = ReadTitle(*title, 1);
      if (axis.title.IsEmpty()) axis.title.plain = "Axis Title";
    }
    return axis;
  }

  static std::optional<Kind> FindKind(XML::Name name) {
    // Kinds with depth are read as their flat counterparts, and surfaces as bars. A name that
    // isn't in the table gives nothing, and ReadArea passes over it.
    constexpr std::pair<XML::Name, Kind> kKinds[] = {
        {c::el::barChart, Kind::bars},      {c::el::bar3DChart, Kind::bars},      {c::el::lineChart, Kind::lines},
        {c::el::line3DChart, Kind::lines},  {c::el::stockChart, Kind::lines},     {c::el::areaChart, Kind::areas},
        {c::el::area3DChart, Kind::areas},  {c::el::pieChart, Kind::slices},      {c::el::pie3DChart, Kind::slices},
        {c::el::ofPieChart, Kind::slices},  {c::el::doughnutChart, Kind::slices}, {c::el::scatterChart, Kind::points},
        {c::el::bubbleChart, Kind::points}, {c::el::radarChart, Kind::radar},     {c::el::surfaceChart, Kind::bars},
        {c::el::surface3DChart, Kind::bars}};
    for (const auto& [known, kind] : kKinds)
      if (known == name) return kind;
    return {};
  }

  ChartGroup ReadGroup(const Node& node, Kind kind) {
    ChartGroup group;
    group.kind = kind;
    // Other groupings, or none, keep the default stacking.
    const auto grouping = ReadValue(&node, c::el::grouping, c::Grouping::val);
    if (grouping == tok::stacked) group.stacking = Stacking::sums;
    if (grouping == tok::percentStacked) group.stacking = Stacking::percent;
    group.lies = ReadValue(&node, c::el::barDir, c::BarDir::val) == tok::bar;
    // Percent become parts: the usual 150 is 1.5, and 900 is cut to 500 and gives 5.
    group.gap = std::min<uint32_t>(ReadValue(&node, c::el::gapWidth, c::GapAmount::val).value_or(150), 500) / 100.0;
    group.overlap = std::clamp(ReadValue(&node, c::el::overlap, c::Overlap::val).value_or(0), -100, 100) / 100.0;
    group.first_angle = ReadValue(&node, c::el::firstSliceAng, c::FirstSliceAng::val).value_or(0) % 360;
    if (node.GetName() == c::el::doughnutChart)
      group.hole =
          std::clamp<uint32_t>(ReadValue(&node, c::el::holeSize, c::HoleSize::val).value_or(50), 1, 90) / 100.0;
    group.is_filled = ReadValue(&node, c::el::radarStyle, c::RadarStyle::val) == tok::filled;
    if (const Node* lines = node.Child(c::el::hiLowLines))
      group.high_low = ReadLine(lines->Child(c::el::spPr), {0xFF000000, 30});
    // Has to come after the fields above, as ReadSeries looks at the kind and at is_filled of this
    // group. Series over the limit are left out without an error.
    for (const Node* child = node.First(); child; child = child->Next()) {
      if (child->GetName() == c::el::axId) group.axes.push_back(child->Get(c::UnsignedInt::val).value_or(0));
      if (child->GetName() == c::el::ser && m_series < kMostSeries)
        group.series.push_back(ReadSeries(*child, node, group));
    }
    return group;
  }

  ChartSeries ReadSeries(const Node& node, const Node& group_node, const ChartGroup& group) {
    ChartSeries series;
    // The stated number chooses the colour. If it is missing, the count before this series takes
    // its place, so the increment must come after.
    const uint32_t number = ReadValue(&node, c::el::idx, c::UnsignedInt::val).value_or(m_series);
    ++m_series;
    if (const Node* text = node.Child(c::el::tx)) {
      const std::vector<std::string> lines = ReadPoints(FindData(text));
      if (const Node* plain = text->Child(c::el::v)) series.name = plain->Text().ToStdString();
      for (const std::string& line : lines) series.name += (series.name.empty() ? "" : " ") + line;
    }
    // Counted from 1, through all groups of the chart: a nameless first series of a second group,
    // after two others, is "Series 3".
    if (series.name.empty()) series.name = "Series " + std::to_string(m_series);
    const bool has_points = group.kind == Kind::points;
    const Node* values = node.Child(has_points ? c::el::yVal : c::el::val);
    series.values = ReadNumbers(values);
    series.number_format = ReadFormat(values);
    if (has_points) series.across = ReadNumbers(node.Child(c::el::xVal));
    if (const Node* sizes = node.Child(c::el::bubbleSize)) series.sizes = ReadNumbers(sizes);
    series.categories = ReadCategories(node.Child(c::el::cat));
    series.offset =
        std::min<uint32_t>(ReadValue(&node, c::el::explosion, c::UnsignedInt::val).value_or(0), 100) / 100.0;
    // Needs the values and sizes read above: sizes tell bubbles from plain points, and the count
    // of values sets the colours of slices.
    ReadSeriesLook(node, group_node, group, number, series);
    // Labels of the series replace those of the group as a whole; the two are not mixed. A series
    // can thus switch off what its group shows.
    series.labels = ReadLabels(node.Child(c::el::dLbls) ? node : group_node);
    return series;
  }

  void ReadSeriesLook(const Node& node, const Node& group_node, const ChartGroup& group, uint32_t number,
                      ChartSeries& series) const {
    // What is drawn by its line rather than by an area. Points with sizes are bubbles and count as
    // areas.
    const bool is_line = group.kind == Kind::lines || (group.kind == Kind::points && series.sizes.empty()) ||
                         (group.kind == Kind::radar && !group.is_filled);
    const Node* look = node.Child(c::el::spPr);
    uint32_t count = 0;
    // Counts the series of this group in the XML, including those over the limit, as the usual
    // colour depends on their number.
    for (const Node* other = group_node.First(); other; other = other->Next()) count += other->GetName() == c::el::ser;
    const uint32_t usual = GetSeriesColor(m_style, number, count, m_colors);
    series.fill = is_line ? usual : ReadFillOf(look, usual);
    series.line = ReadLine(look, {is_line ? usual : 0, is_line ? 90 : 30});
    // The fill of a line series follows the colour of its line, unless that is invisible. A fill
    // stated for the marks comes later and wins.
    if (is_line && series.line.color >> 24) series.fill = series.line.color;
    const Node* mark = node.Child(c::el::marker);
    const bool has_usual_marks =
        group.kind == Kind::points || !group_node.Child(c::el::marker) || IsOn(&group_node, c::el::marker);
    series.has_marks =
        is_line && (mark ? ReadValue(mark, c::el::symbol, c::MarkerStyle::val) != tok::none : has_usual_marks);
    series.is_smooth = is_line && IsOn(&node, c::el::smooth);
    if (mark) series.fill = ReadFillOf(mark->Child(c::el::spPr), series.fill);
    // Slices get a colour by their place in the series. This comes before the points' own looks,
    // which replace single colours.
    if (group.kind == Kind::slices)
      for (uint32_t i = 0; i < series.values.size(); ++i)
        series.point_fills[i] = GetSeriesColor(m_style, i, static_cast<uint32_t>(series.values.size()), m_colors);
    for (const Node* point = node.First(); point; point = point->Next())
      if (const Node* own = point->GetName() == c::el::dPt ? point->Child(c::el::spPr) : nullptr) {
        const uint32_t index = ReadValue(point, c::el::idx, c::UnsignedInt::val).value_or(0);
        // Numbers beyond the values are ignored. A look that states no fill keeps the colour the
        // point has so far.
        if (index < series.values.size()) series.point_fills[index] = ReadFillOf(own, series.GetFill(index));
      }
  }

  ChartLabels ReadLabels(const Node& parent) const {
    const Node* labels = parent.Child(c::el::dLbls);
    if (!labels || IsOn(labels, c::el::delete_)) return {};
    // Filled by position, so the order here must follow the fields of ChartLabels.
    return {IsOn(labels, c::el::showVal),
            IsOn(labels, c::el::showPercent),
            IsOn(labels, c::el::showCatName),
            IsOn(labels, c::el::showSerName),
            ReadValue(labels, c::el::dLblPos, c::DLblPos::val),
            ReadText(labels, m_text)};
  }

  const opc::Part& m_part;
  const ColorContext& m_colors;
  FlowDmlRunProperties m_text;
  uint32_t m_style = 0;
  uint32_t m_series = 0;
};

}  // namespace

// Titles keep a pointer to their rich text inside `chart_space`, so the XML must live as long as
// the ChartData is used.
ChartData ReadChart(const Node& chart_space, const opc::Part& part, const ColorContext& colors) {
  return ChartReader(part, colors).Read(chart_space);
}

}  // namespace qox::OOXML
