/*
 * Turns the groups of series in the plot of a chart into the series of its model. Read looks up
 * the kind of a group, takes what holds for the whole chart, makes a pattern with its axes, and
 * copies that pattern for the c:ser elements it may still add. A series gets its numbers first,
 * then its look, then its single points and labels, and last its error bars and trendline, as
 * later steps use what earlier ones set. Groups of one chart share the reader and the model: the
 * group number, the limit of series, and the axes, to which hidden ones may be added.
 */
#include "ooxml/drawing/charts/series/SeriesReader.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "io/schema/office/c15.h"
#include "ooxml/drawing/charts/look/ChartElements.h"
#include "ooxml/drawing/charts/series/SeriesData.h"
#include "ooxml/drawing/charts/series/SeriesLabels.h"
#include "ooxml/values/Extensions.h"
#include "ooxml/values/Record.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
namespace c = XML::c;
namespace tok = XML::tok;
using Layout::ChartAxis;
using Layout::ChartMarker;
using Layout::ChartPoint;
using Layout::ChartSeries;
using XML::Node;
using Type = ChartSeries::Kind;
using Look = ChartSeries::Look;

constexpr size_t kMostSeries = 255;  // of a chart, as office programs have it

bool IsRound(Type kind) { return kind == Type::pie || kind == Type::ring; }

// Scatter and bubble charts keep their heights in c:yVal, the other kinds in c:val. Null if the
// series has no such child.
const Node* GetValues(const Node& series, Type kind) {
  return series.Child(kind == Type::points ? c::el::yVal : c::el::val);
}

// Where files leave the choice, each series has the next sign.
ChartMarker::Kind GetUsualSign(uint32_t number) {
  using Kind = ChartMarker::Kind;
  constexpr Kind kSigns[] = {Kind::diamond, Kind::square, Kind::triangle, Kind::cross, Kind::star,
                             Kind::circle,  Kind::plus,   Kind::dot,      Kind::dash};
  // The remainder keeps every number within the nine signs: 2 gives the triangle, and 9 begins
  // again with the diamond.
  return kSigns[number % std::size(kSigns)];
}

}  // namespace

// Numbers count from 0 but names from 1, so 0 gives "Series1".
std::string GetUsualName(uint32_t number) { return "Series" + std::to_string(number + 1); }

// Null for a name outside the table, by which Read passes over axes and other children of the
// plot. The result points into a static table, so it stays valid and nobody owns it.
const SeriesReader::Kind* SeriesReader::FindKind(XML::Name name) {
  static constexpr Kind kKinds[] = {{c::el::barChart, Type::columns, Look::boxes, false},
                                    {c::el::bar3DChart, Type::columns, Look::boxes, false},
                                    {c::el::surfaceChart, Type::columns, Look::boxes, false},
                                    {c::el::surface3DChart, Type::columns, Look::boxes, false},
                                    {c::el::lineChart, Type::columns, Look::line, false},
                                    {c::el::line3DChart, Type::columns, Look::line, false},
                                    {c::el::stockChart, Type::columns, Look::stock, false},
                                    {c::el::areaChart, Type::columns, Look::line, true},
                                    {c::el::area3DChart, Type::columns, Look::line, true},
                                    {c::el::pieChart, Type::pie, Look::boxes, false},
                                    {c::el::pie3DChart, Type::pie, Look::boxes, false},
                                    {c::el::ofPieChart, Type::pie, Look::boxes, false},
                                    {c::el::doughnutChart, Type::ring, Look::boxes, false},
                                    {c::el::scatterChart, Type::points, Look::line, false},
                                    {c::el::bubbleChart, Type::points, Look::markers, false},
                                    {c::el::radarChart, Type::radar, Look::line, false}};
  const Kind* found = std::ranges::find(kKinds, name, &Kind::name);
  return found == std::end(kKinds) ? nullptr : found;
}

void SeriesReader::Read(const Node& group) {
  const Kind* kind = FindKind(group.GetName());
  // The limit counts the series of earlier groups too. A group without c:ser leaves here before it
  // can change the look of the chart, take a group number or add hidden axes.
  if (!kind || !group.Child(c::el::ser) || m_chart.series.size() >= kMostSeries) return;
  ReadGroupLook(group, *kind);
  const ChartSeries usual = MakeUsual(group, *kind);
  uint32_t count = 0;
  // Counted before the first series is read, since colors and varied points depend on the whole
  // number. Series that the limit drops later are counted as well.
  for (const Node* child = group.First(); child; child = child->Next()) count += child->GetName() == c::el::ser;
  for (const Node* child = group.First(); child && m_chart.series.size() < kMostSeries; child = child->Next())
    if (child->GetName() == c::el::ser) ReadSeries(*child, group, usual, count);
}

void SeriesReader::ReadGroupLook(const Node& group, const Kind& kind) {
  const XML::Name name = group.GetName();
  // The remainder brings whole turns back into range: 450 becomes 90, and 360 becomes 0.
  if (IsRound(kind.kind))
    m_chart.first_angle = ReadValue(&group, c::el::firstSliceAng, c::FirstSliceAng::val).value_or(0) % 360;
  // A missing size gives 50, while 0 is raised to 1 and 95 is lowered to 90.
  if (kind.kind == Type::ring)
    m_chart.hole = std::clamp<uint32_t>(ReadValue(&group, c::el::holeSize, c::HoleSize::val).value_or(50), 1, 90);
  if (const Node* lines = group.Child(c::el::hiLowLines))
    m_chart.high_low = m_look.GetLine(lines->Child(c::el::spPr), {0xFF000000, 30});
  if (const Node* lines = group.Child(c::el::serLines))
    m_chart.series_lines = m_look.GetLine(lines->Child(c::el::spPr), {0xFF000000, 30});
  if (name != c::el::ofPieChart) return;
  using Split = Layout::ChartSplit;
  constexpr TokenRow<Split::Kind> kSplits[] = {
      {tok::percent, Split::Kind::percent}, {tok::val, Split::Kind::value}, {tok::cust, Split::Kind::own}};
  Split split;
  // Only `bar` makes the second plot a bar; a missing type makes it a pie.
  split.is_pie = ReadValue(&group, c::el::ofPieType, c::OfPieType::val) != tok::bar;
  // A missing or other split type goes by position. If the limit is missing as well, 7 points give
  // ceil(7 / 3.0) = 3.
  split.kind = Map(kSplits, ReadValue(&group, c::el::splitType, c::SplitType::val), Split::Kind::position);
  // Without a limit, the last third moves.
  if (const auto limit = ReadValue(&group, c::el::splitPos, c::Double::val))
    split.limit = *limit;
  else if (split.kind == Split::Kind::position)
    split.limit = std::ceil(CountPoints(Descend(&group, c::el::ser, c::el::val)) / 3.0);
  split.gap = std::min<uint32_t>(ReadValue(&group, c::el::gapWidth, c::GapAmount::val).value_or(150), 500);
  split.size =
      std::clamp<uint32_t>(ReadValue(&group, c::el::secondPieSize, c::SecondPieSize::val).value_or(75), 5, 200);
  const Node* own = group.Child(c::el::custSplit);
  for (const Node* point = own ? own->First() : nullptr; point; point = point->Next())
    if (point->GetName() == c::el::secondPiePt) split.points.push_back(point->Get(c::UnsignedInt::val).value_or(0));
  std::ranges::sort(split.points);
  m_chart.split = std::move(split);
}

ChartSeries SeriesReader::MakeUsual(const Node& group, const Kind& kind) {
  ChartSeries usual;
  usual.kind = kind.kind, usual.look = kind.look, usual.fills_area = kind.fills_area;
  // Groups with series are numbered from 0 in the order in which they are read.
  usual.group = m_groups++;
  const bool lies = ReadValue(&group, c::el::barDir, c::BarDir::val) == tok::bar;
  // Only boxes on columns can lie on their side. Pies share the look of boxes, so the kind has to
  // be asked too.
  if (kind.look == Look::boxes && kind.kind == Type::columns && lies) usual.kind = Type::bars;
  if (ReadValue(&group, c::el::radarStyle, c::RadarStyle::val) == tok::filled) usual.fills_area = true;
  const auto grouping = ReadValue(&group, c::el::grouping, c::Grouping::val);
  if (grouping == tok::stacked) usual.stacking = ChartSeries::Stacking::sums;
  if (grouping == tok::percentStacked) usual.stacking = ChartSeries::Stacking::percent;
  // The scale is a percentage, so 50 gives 0.5, and a missing one gives 1.
  usual.bubble_scale = ReadValue(&group, c::el::bubbleScale, c::BubbleScale::val).value_or(100) / 100.0;
  // Sizes are widths only if the file says `w`; a missing or other value means areas.
  usual.sizes_are_areas = ReadValue(&group, c::el::sizeRepresents, c::SizeRepresents::val) != tok::w;
  usual.shows_negative_sizes = IsOn(&group, c::el::showNegBubbles);
  usual.names_axis = FindAxis(group, kind, true);
  usual.values_axis = FindAxis(group, kind, false);
  // Gap and overlap matter to boxes only. They are kept on the axis, not on the series, so a later
  // group of boxes on the same axis replaces them.
  if (usual.look != Look::boxes) return usual;
  for (ChartAxis& axis : m_chart.axes)
    if (axis.id == usual.names_axis) {
      // A missing gap is 150, and one of 700 is lowered to 500.
      axis.gap = std::min<uint32_t>(ReadValue(&group, c::el::gapWidth, c::GapAmount::val).value_or(150), 500);
      axis.overlap = std::clamp(ReadValue(&group, c::el::overlap, c::Overlap::val).value_or(0), -100, 100);
    }
  return usual;
}

// The id of the axis that the group has for its categories or the first numbers of its points, or for its values. A
// hidden one is made where the file names none.
uint32_t SeriesReader::FindAxis(const Node& group, const Kind& kind, bool is_for_names) {
  // Both axes of points may count numbers, so their side decides: one at the left or right is for
  // the values. For the other kinds, the axis that has categories is the one for the names.
  const bool has_points = kind.kind == Type::points;
  uint32_t most = 0;
  std::vector<const ChartAxis*> own;
  for (const ChartAxis& axis : m_chart.axes) {
    most = std::max(most, axis.id);
    for (const Node* child = group.First(); child; child = child->Next())
      if (child->GetName() == c::el::axId && child->Get(c::UnsignedInt::val) == axis.id) own.push_back(&axis);
  }
  for (const ChartAxis* axis : own) {
    const bool is_upright = axis->side == Layout::Direction::left || axis->side == Layout::Direction::right;
    const bool is_first = has_points ? !is_upright : axis->has_categories;
    if (is_first == is_for_names) return axis->id;
  }
  ChartAxis hidden;
  // The new id must differ from those in use: beside axes 5 and 9 the hidden one becomes 10.
  hidden.id = most == UINT32_MAX ? m_groups : most + 1;
  hidden.has_categories = is_for_names && !has_points;
  hidden.is_shown = false;
  hidden.side = is_for_names ? Layout::Direction::down : Layout::Direction::left;
  // This may move the axes in memory, so the pointers in `own` must not be used after it. Series
  // keep the ids of their axes, which stay right.
  m_chart.axes.push_back(std::move(hidden));
  return m_chart.axes.back().id;
}

void SeriesReader::ReadSeries(const Node& node, const Node& group, const ChartSeries& usual, uint32_t count) {
  ChartSeries series = usual;
  // The place counts the series of all groups so far. It stands in for a missing c:idx and always
  // makes the usual name, so a third series with c:idx 7 and no name is called "Series3", while
  // its color and sign go by 7.
  const auto place = static_cast<uint32_t>(m_chart.series.size());
  series.number = ReadValue(&node, c::el::idx, c::UnsignedInt::val).value_or(place);
  series.name = ReadNameOf(node.Child(c::el::tx), m_look.GetHost());
  if (series.name.empty()) series.name = GetUsualName(place);
  ReadData(node, series);
  ReadLook(node, group, m_look.GetSeriesColor(series.number, count), series);
  ReadPoints(node, group, count, series);
  for (const Node* child = node.First(); child; child = child->Next()) {
    if (child->GetName() == c::el::errBars) series.error_bars.push_back(ReadErrorBars(*child, m_look));
    // The first trendline is kept and others are passed over, whereas all error bars are taken.
    // ReadTrendline gets the series with its numbers and look already set.
    if (child->GetName() == c::el::trendline && !series.trendline)
      series.trendline = ReadTrendline(*child, series, m_look, m_size);
  }
  m_chart.series.push_back(std::move(series));
}

void SeriesReader::ReadData(const Node& node, ChartSeries& series) {
  const iDrawingHost& host = m_look.GetHost();
  const bool has_points = series.kind == Type::points;
  const Node* values = GetValues(node, series.kind);
  series.values = ReadNumbers(values, host);
  series.format = ReadNumberFormat(values);
  // The count of the file may fall short of the numbers found: a count of 3 with a last number at
  // point 4 gives 5 points. This needs the numbers in rising order of their points, as only the
  // last one is asked.
  series.points = std::max(CountPoints(values), series.values.empty() ? 0 : series.values.back().point + 1);
  if (has_points) {
    const Node* across = node.Child(c::el::xVal);
    series.across = ReadNumbers(across, host);
    // One text among them makes all of them names: then the points stand one after the other.
    if (!HasNumbers(across) && series.across.size() < CountPoints(across)) series.across.clear();
    series.sizes = ReadNumbers(node.Child(c::el::bubbleSize), host);
    // The first series whose first numbers have a format gives it to the axis; later ones find it
    // set and leave it.
    for (ChartAxis& axis : m_chart.axes)
      if (axis.id == series.names_axis && axis.format.empty() && HasNumbers(across))
        axis.format = ReadNumberFormat(across);
    return;
  }
  // The first series that brings names or days fills the axis for all that share it. Later series
  // are asked only while both are still empty.
  for (ChartAxis& axis : m_chart.axes)
    if (axis.id == series.names_axis && axis.names.empty() && axis.days.empty())
      NameCategories(node.Child(c::el::cat), axis);
}

void SeriesReader::NameCategories(const Node* source, ChartAxis& axis) {
  // Days need numbers. Once a source without them has been met, the axis goes by names and is not
  // turned back to dates here.
  axis.has_dates = axis.has_dates && HasNumbers(source);
  if (axis.has_dates) {
    axis.days = ReadNumbers(source, m_look.GetHost());
    if (axis.format.empty()) axis.format = ReadNumberFormat(source);
  } else {
    axis.names = ReadCategories(source, m_look.GetHost(), m_chart.counts_from_1904);
  }
}

void SeriesReader::ReadLook(const Node& node, const Node& group, uint32_t usual_color, ChartSeries& series) {
  const Node* look = node.Child(c::el::spPr);
  const bool is_bubble = series.kind == Type::points && series.look == Look::markers;
  const bool is_line = series.look != Look::boxes && !series.fills_area && !is_bubble;
  const NumberedStyle& style = m_look.GetNumberedStyle();
  // Areas, boxes and bubbles without a c:spPr have the outline of the chart style. With a c:spPr
  // that names no line, the color falls back to 0, which has no alpha.
  const uint32_t outline = look ? 0 : style.GetOutlineColor(m_look.GetColors());
  series.line = m_look.GetLine(look, {is_line ? usual_color : outline, is_line ? style.GetLineWidth() : 30});
  // A line has no area to fill, so its fill holds the color that its markers begin with: that of
  // the line if it is seen, else the usual one.
  series.fill = is_line ? Layout::ChartFill{series.line.IsSeen() ? series.line.color : usual_color, {}}
                        : m_look.GetFill(look, usual_color);
  series.is_smooth = is_line && IsOn(&node, c::el::smooth);
  series.pulled_out = std::min<uint32_t>(ReadValue(&node, c::el::explosion, c::UnsignedInt::val).value_or(0), 400);
  if (is_bubble) {
    // Bubbles are circles in the look of the series. A c:marker is not read for them, as the
    // method ends here.
    series.marker = {ChartMarker::Kind::circle, 250, series.fill, series.line};
    return;
  }
  if (!is_line) return;
  // Points have marks unless told otherwise, and so have lines whose group has no c:marker. If the
  // group has one, it must be on.
  const bool has_marks = series.kind == Type::points || !group.Child(c::el::marker) || IsOn(&group, c::el::marker);
  const Node* marker = node.Child(c::el::marker);
  // Where marks are off the usual sign is none, yet a c:marker of the series can still name a
  // symbol and so bring them back.
  const ChartMarker usual{
      has_marks && series.look != Look::stock ? GetUsualSign(series.number) : ChartMarker::Kind::none, 200, {}, {}};
  series.marker = marker || has_marks ? ReadMarker(marker, series.fill.color, usual) : ChartMarker();
  // Stock series keep their look even with a marker, since only a plain line is changed.
  if (series.marker.kind != ChartMarker::Kind::none && series.look == Look::line) series.look = Look::line_and_markers;
  const bool has_no_line = ReadValue(&group, c::el::scatterStyle, c::ScatterStyle::val) == tok::marker;
  // Only a series with markers may give up its line. One without them stays Look::line, whatever
  // the scatter style says.
  if (has_no_line || !series.line.IsSeen())
    if (series.look == Look::line_and_markers) series.look = Look::markers;
}

// What the node leaves out comes from `usual`: for a series the sign made in ReadLook, for a
// single point the marker of its series. The node may be null, as for series that have no
// c:marker.
ChartMarker SeriesReader::ReadMarker(const Node* node, uint32_t color, const ChartMarker& usual) const {
  using Kind = ChartMarker::Kind;
  constexpr TokenRow<Kind> kSigns[] = {{tok::none, Kind::none},         {tok::diamond, Kind::diamond},
                                       {tok::dot, Kind::dot},           {tok::square, Kind::square},
                                       {tok::circle, Kind::circle},     {tok::dash, Kind::dash},
                                       {tok::plus, Kind::plus},         {tok::star, Kind::star},
                                       {tok::triangle, Kind::triangle}, {tok::x, Kind::cross}};
  ChartMarker marker = usual;
  marker.kind = Map(kSigns, ReadValue(node, c::el::symbol, c::MarkerStyle::val), usual.kind);
  if (const auto size = ReadValue(node, c::el::size, c::MarkerSize::val))
    marker.size = Layout::ToUnits({double(std::clamp(*size, 2u, 72u))});
  const Node* look = Descend(node, c::el::spPr);
  // `color` counts only if the usual marker has no fill that is seen, as is so for the one that
  // ReadLook makes.
  marker.fill = m_look.GetFill(look, usual.fill.IsSeen() ? usual.fill.color : color);
  marker.line = m_look.GetLine(look, usual.line);
  return marker;
}

void SeriesReader::ReadPoints(const Node& node, const Node& group, uint32_t count, ChartSeries& series) {
  // Labels of the series replace those of the group as a whole; the two are not merged.
  const Node* labels = node.Child(c::el::dLbls) ? node.Child(c::el::dLbls) : group.Child(c::el::dLbls);
  if (labels) series.labels = ReadLabels(*labels, {}, m_look, m_size);
  // Boxes with depth have their labels inside at the end unless the file gives a place. Done
  // before the single labels are read, so that they begin with this place.
  if (labels && group.GetName() == c::el::bar3DChart && series.labels->place == Layout::ChartLabels::Place::usual)
    series.labels.Own().place = Layout::ChartLabels::Place::inner_end;
  // Each slice of a pie or ring has its own color. Boxes have that only if c:varyColors is on and
  // the series is the only one of its group.
  const bool is_varied =
      IsRound(series.kind) || (count == 1 && series.look == Look::boxes && IsOn(&group, c::el::varyColors));
  // Colors, c:dPt and labels of one point meet in one entry here. The map keeps the entries in
  // order, so series.own ends up rising by point.
  std::map<uint32_t, ChartPoint> own;
  // The varied colors come first, so that a c:dPt read below can fall back to them or replace
  // them.
  for (const Layout::ChartNumber& value : series.values)
    if (is_varied) own[value.point].fill = Layout::ChartFill{m_look.GetSeriesColor(value.point, series.points), {}};
  for (const Node* child = node.First(); child; child = child->Next()) {
    const uint32_t number = ReadValue(child, c::el::idx, c::UnsignedInt::val).value_or(0);
    // Points past the end are left out: of 5 points, number 4 is the last one taken.
    if (child->GetName() == c::el::dPt && number < series.points) ReadPoint(*child, series, own[number]);
  }
  for (const Node* label = labels ? labels->First() : nullptr; label; label = label->Next()) {
    const uint32_t number = ReadValue(label, c::el::idx, c::UnsignedInt::val).value_or(0);
    if (label->GetName() == c::el::dLbl && number < series.points)
      own[number].labels = ReadLabels(*label, *series.labels, m_look, m_size);
  }
  TakeLabelTexts(node, series, own);
  // Labels without a format have that of their cells.
  if (series.labels && series.labels->shows_value && series.labels->format.empty())
    for (const Layout::ChartName& format : ReadPointFormats(GetValues(node, series.kind))) {
      Layout::Rare<Layout::ChartLabels>& label = own[format.point].labels;
      if (!label) label = series.labels;
      if (label->format.empty()) label->format = format.text;
    }
  for (auto& [number, point] : own) {
    point.point = number;
    series.own.push_back(std::move(point));
  }
}

// Later programs show what stands in other cells than those of the series.
void SeriesReader::TakeLabelTexts(const Node& node, const ChartSeries& series,
                                  std::map<uint32_t, ChartPoint>& own) const {
  const Node* range = FindExtension(node.Child(c::el::extLst), XML::c15::el::datalabelsRange);
  if (!range || !series.labels) return;
  for (Layout::ChartName& text : ReadTexts(range->Child(XML::c15::el::dlblRangeCache))) {
    // The texts are taken to rise by point, so the first one past the end closes the loop.
    if (text.point >= series.points) break;
    Layout::Rare<Layout::ChartLabels>& labels = own[text.point].labels;
    if (!labels) labels = series.labels;
    if (labels->shows_cell) labels->cell = std::move(text.text);
  }
}

void SeriesReader::ReadPoint(const Node& node, const ChartSeries& series, ChartPoint& point) const {
  if (const Node* look = node.Child(c::el::spPr)) {
    // If the look names no fill, the varied color of the point holds, or that of the series where
    // points do not vary.
    point.fill = m_look.GetFill(look, point.fill.value_or(series.fill).color);
    point.line = m_look.GetLine(look, series.line);
  }
  if (const auto explosion = ReadValue(&node, c::el::explosion, c::UnsignedInt::val))
    point.pulled_out = std::min<uint32_t>(*explosion, 400);
  if (const Node* marker = node.Child(c::el::marker))
    point.marker = ReadMarker(marker, series.fill.color, series.marker);
}

}  // namespace qox::OOXML
