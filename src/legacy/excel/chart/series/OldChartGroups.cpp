/*
 * Writes the groups of an old chart with their series, points, labels and trendlines into the new
 * one. The constructor sorts labels and trendlines by the series they belong to; after that, Put
 * is called for each group and picks out the series that name its number. A series is known
 * everywhere by its place among all series of the chart, which serves as its index, picks its
 * colours and finds its labels and trendline. Its look is put together from its own format and
 * that of the group. The maps hold pointers to records of the chart, so the chart, the data and
 * the look must outlive this object.
 */
#include "legacy/excel/chart/series/OldChartGroups.h"

#include "io/schema/office/Tokens.h"
#include "legacy/excel/chart/ChartSetting.h"
#include "legacy/excel/file/BiffText.h"

namespace qox::Legacy {

namespace {

namespace c = XML::c;
namespace tok = XML::tok;
using XML::Name;
using XML::Node;
using XML::Tree;

constexpr uint16_t kWhole = 0xFFFF;       // of a format: it isn't that of one point
constexpr size_t kMostSeries = 255;       // of a chart
constexpr uint32_t kMostColoured = 4000;  // points with colours of their own

bool IsWhole(const ChartRecord& format) { return format.Get<uint16_t>(0) == kWhole; }

}  // namespace

OldChartGroups::OldChartGroups(const ChartRecord& chart, OldChartData& data, const OldChartLook& look)
    : m_series(chart.Children(ChartId::series)), m_data(data), m_look(look) {
  constexpr uint16_t kOfSeries = 4;
  // Only labels linked to a series are kept, and each of them has a link; PutLabels relies on
  // that. The link holds the series at byte 2 and the point at byte 4.
  for (const ChartRecord* label : chart.Children(ChartId::label))
    if (const ChartRecord* link = label->Child(ChartId::link); link && link->Get<uint16_t>(0) == kOfSeries)
      m_labels[link->Get<uint16_t>(2)].push_back(label);
  for (const ChartRecord* series : m_series) {
    const ChartRecord* parent = series->Child(ChartId::parent_series);
    // The parent is counted from 1, the keys from 0: parent 3 is stored under 2. A parent of 0
    // wraps round to 0xFFFFFFFF, which no series has. Of several trendlines for one series, the
    // first stays.
    if (parent && series->Child(ChartId::trendline)) m_trendlines.try_emplace(parent->Get<uint16_t>(0) - 1u, series);
  }
}

void OldChartGroups::Put(Tree& tree, const Node& area, const ChartRecord& group, uint32_t number,
                         const std::vector<uint32_t>& axes) {
  const GroupKind kind = FindGroupKind(group);
  // Without a known record nothing is inserted, so an unknown group leaves no empty element
  // behind.
  if (!kind.record) return;
  const Node& node = tree.Insert(area, kind.name);
  PutGroupSettings(tree, node, group, kind);
  // `i` counts all series of the chart, not those of this group, so that it fits the keys of the
  // labels and trendlines. Series that name no group, such as trendlines, are passed over but keep
  // their number.
  for (uint32_t i = 0; i < std::min(m_series.size(), kMostSeries); ++i) {
    const ChartRecord* own = m_series[i]->Child(ChartId::group_of_series);
    if (own && own->Get<uint16_t>(0) == number) PutSeries(tree, node, group, kind, i);
  }
  // Pies have no axes.
  if (kind.look != GroupKind::e_pie)
    for (const uint32_t axis : axes) PutSetting(tree, node, c::el::axId, axis);
}

// What a series says nothing of is said by its group.
ChartRecord OldChartGroups::GetFormat(uint32_t series, const ChartRecord& group) const {
  // Only the children are filled in; the record of the result itself stays empty and must not be
  // read.
  ChartRecord all;
  const auto add = [&all](const ChartRecord& format) {
    all.children.insert(all.children.end(), format.children.begin(), format.children.end());
  };
  // The parts of the series go in front of those of the group, so that its own part comes first
  // where both have one of the same kind. Formats of single points are left to PutPoints.
  for (const ChartRecord* format : m_series[series]->Children(ChartId::format))
    if (IsWhole(*format)) add(*format);
  if (const ChartRecord* format = group.Child(ChartId::format)) add(*format);
  return all;
}

void OldChartGroups::PutSeries(Tree& tree, const Node& group_node, const ChartRecord& group, const GroupKind& kind,
                               uint32_t number) {
  const ChartRecord& series = *m_series[number];
  const Node& node = tree.Insert(group_node, c::el::ser);
  // The number is unique in the whole chart, so series in different groups never share an index.
  PutSetting(tree, node, c::el::idx, number);
  PutSetting(tree, node, c::el::order, number);
  m_data.PutName(tree, node, series);
  PutLook(tree, node, group, kind, number);
  PutPoints(tree, node, group, kind, number);
  PutLabels(tree, node, GetFormat(number, group), number);
  const auto trendline = m_trendlines.find(number);
  // The trendline is a series of its own in the old file, but a child of the series it follows in
  // the new one. Series of pies can't have one.
  if (trendline != m_trendlines.end() && kind.look != GroupKind::e_pie) PutTrendline(tree, node, *trendline->second);
  // Points have numbers on both axes, so their categories become c:xVal and their values c:yVal.
  m_data.Put(tree, node, kind.has_points ? c::el::xVal : c::el::cat, series, number, SourceKind::categories);
  m_data.Put(tree, node, kind.has_points ? c::el::yVal : c::el::val, series, number, SourceKind::values);
  if (kind.has_bubbles) m_data.Put(tree, node, c::el::bubbleSize, series, number, SourceKind::sizes);
}

void OldChartGroups::PutLook(Tree& tree, const Node& node, const ChartRecord& group, const GroupKind& kind,
                             uint32_t number) {
  const ChartRecord format = GetFormat(number, group);
  // What the format leaves open is filled in from the palette: areas and pies get a fill by the
  // number of the series, lines get a colour for the line instead.
  UsualChartLook usual{m_look.GetAreaColour(number), 0};
  if (kind.look == GroupKind::e_lines) usual = {{}, m_look.GetLineColour(number)};
  m_look.Put(tree, node, &format, usual);
  if (const ChartRecord* marker = format.Child(ChartId::marker); marker && kind.look == GroupKind::e_lines)
    m_look.PutMarker(tree, node, *marker, number);
  // Here a distance of 0 or less is left out; PutPoints writes the 0, since a single point may
  // have to undo the distance of its series.
  if (const ChartRecord* pie = format.Child(ChartId::pie_format); pie && kind.look == GroupKind::e_pie)
    if (const auto distance = pie->Get<int16_t>(0); distance > 0)
      PutSetting(tree, node, c::el::explosion, uint32_t(distance));
  const ChartRecord* line = format.Child(ChartId::series_look);
  // Lines get this setting also when it is false. A series of c:radarChart has no c:smooth.
  if (kind.look == GroupKind::e_lines && kind.record->record.id != ChartId::radar)
    PutSetting(tree, node, c::el::smooth, line && line->Get<uint16_t>(0) & 1);
}

// Where points have colours of their own, these follow that of the series in the palette.
void OldChartGroups::PutPoints(Tree& tree, const Node& node, const ChartRecord& group, const GroupKind& kind,
                               uint32_t number) {
  constexpr size_t kCountPlace = 6;
  // Sorted by point, so the elements come out in rising order. If a point has two formats, the
  // first one stays.
  std::map<uint32_t, const ChartRecord*> own;
  for (const ChartRecord* format : m_series[number]->Children(ChartId::format))
    if (!IsWhole(*format)) own.try_emplace(format->Get<uint16_t>(0), format);
  // Colours of their own need the flag of the group, and besides that a pie or a chart with one
  // single series, drawn as bars.
  const bool is_varied = group.Get<uint16_t>(16) & 1 &&
                         (kind.look == GroupKind::e_pie || (m_series.size() == 1 && kind.look == GroupKind::e_areas &&
                                                            kind.record->record.id == ChartId::bars));
  const uint32_t count = std::min<uint32_t>(m_series[number]->Get<uint16_t>(kCountPlace), kMostColoured);
  // Points without a format get a null one, and those with one keep it: with 5 points and a format
  // for point 2, the map has entries 0 to 4, four of them null. The limit keeps long series from
  // getting an element for each point.
  for (uint32_t i = 0; is_varied && i < count; ++i) own.try_emplace(i, nullptr);
  const bool has_line = GetFormat(number, group).Child(ChartId::line);
  for (const auto& [point, format] : own) {
    const Node& point_node = tree.Insert(node, c::el::dPt);
    PutSetting(tree, point_node, c::el::idx, point);
    UsualChartLook usual;
    if (is_varied) usual.fill = m_look.GetAreaColour(point);
    // A line set for the whole series must not be replaced by the usual one of a point.
    if (is_varied && !has_line) usual.line = 0;
    m_look.Put(tree, point_node, format, usual);
    // From here on the format is read, which a point that is only coloured doesn't have.
    if (!format) continue;
    if (const ChartRecord* marker = format->Child(ChartId::marker); marker && kind.look == GroupKind::e_lines)
      m_look.PutMarker(tree, point_node, *marker, number);
    // Negative distances become 0: 25 stays 25, -5 gives 0.
    if (const ChartRecord* pie = format->Child(ChartId::pie_format); pie && kind.look == GroupKind::e_pie)
      PutSetting(tree, point_node, c::el::explosion, uint32_t(std::max<int16_t>(pie->Get<int16_t>(0), 0)));
  }
}

void OldChartGroups::PutLabel(Tree& tree, const Node& node, const ChartRecord& label, bool is_of_point) const {
  constexpr uint16_t kKey = 1 << 1, kValue = 1 << 2, kNameAndShare = 1 << 11, kShare = 1 << 12, kSize = 1 << 13,
                     kName = 1 << 14, kDeleted = 1 << 6;
  const auto flags = label.Get<uint16_t>(24);
  // c:delete stands in place of all other settings of a label, so nothing may follow it.
  if (flags & kDeleted) {
    PutSetting(tree, node, c::el::delete_, true);
    return;
  }
  // Bit 11 stands for two things at once and turns on both the name and the share.
  bool shows_series = false, shows_name = flags & (kName | kNameAndShare), shows_value = flags & kValue;
  bool shows_share = flags & (kShare | kNameAndShare), shows_size = flags & kSize;
  // This record replaces all five choices made above, not just adds to them: 10 is 2 + 8, so name
  // and share are shown and the value is not, whatever the flags say. The divider follows at byte
  // 14.
  if (const ChartRecord* more = label.Child(ChartId::label_more)) {
    const auto shown = more->Get<uint16_t>(12);
    shows_series = shown & 1, shows_name = shown & 2, shows_value = shown & 4;
    shows_share = shown & 8, shows_size = shown & 16;
    ByteReader reader = more->record.Read(14);
    const std::string divider = ReadLongText(reader);
    if (!divider.empty()) tree.SetText(tree.Insert(node, c::el::separator), divider);
  }
  // In the new format only c:dLbl can have a text; c:dLbls, which holds for the rest, can't.
  if (is_of_point) m_look.PutText(tree, node, label);
  m_look.Put(tree, node, label.Child(ChartId::frame));
  m_look.PutFont(tree, node, label, GetTextAngle(label.Get<uint16_t>(30)));
  constexpr XML::Token kPlaces[] = {{},     tok::outEnd, tok::inEnd, tok::ctr, tok::inBase,
                                    tok::t, tok::b,      tok::l,     tok::r,   tok::bestFit};
  // The low 4 bits are an index into kPlaces: 3 gives ctr. For 0 and for 10 to 15 no place is
  // written, which leaves it to the program that draws the chart.
  const size_t place = label.Get<uint16_t>(28) & 15;
  if (place > 0 && place < std::size(kPlaces)) PutSetting(tree, node, c::el::dLblPos, kPlaces[place]);
  PutSetting(tree, node, c::el::showLegendKey, bool(flags & kKey));
  PutSetting(tree, node, c::el::showVal, shows_value);
  PutSetting(tree, node, c::el::showCatName, shows_name);
  PutSetting(tree, node, c::el::showSerName, shows_series);
  PutSetting(tree, node, c::el::showPercent, shows_share);
  PutSetting(tree, node, c::el::showBubbleSize, shows_size);
}

// Those of single points stand in front of what holds for all.
void OldChartGroups::PutLabels(Tree& tree, const Node& node, const ChartRecord& format, uint32_t number) const {
  const ChartRecord* whole = nullptr;
  const Node* labels = nullptr;
  if (const auto own = m_labels.find(number); own != m_labels.end()) {
    labels = &tree.Insert(node, c::el::dLbls);
    for (const ChartRecord* label : own->second) {
      const auto point = label->Child(ChartId::link)->Get<uint16_t>(4);
      // The label for all is kept back until those of the points are written. If there are
      // several, the last one counts.
      if (point == kWhole) {
        whole = label;
        continue;
      }
      const Node& single = tree.Insert(*labels, c::el::dLbl);
      PutSetting(tree, single, c::el::idx, uint32_t{point});
      PutLabel(tree, single, *label, true);
    }
  }
  // A label for the whole series goes before the flags in the format, which are then not read.
  // `labels` is set here, because `whole` was found in its loop.
  if (whole) return PutLabel(tree, *labels, *whole, false);
  const ChartRecord* attached = format.Child(ChartId::attached_label);
  const uint16_t flags = attached ? attached->Get<uint16_t>(0) : 0;
  // If single points have labels, the settings are written even with no flags, so that the other
  // points are told to show nothing.
  if (!flags && !labels) return;
  if (!labels) labels = &tree.Insert(node, c::el::dLbls);
  PutSetting(tree, *labels, c::el::showLegendKey, false);
  PutSetting(tree, *labels, c::el::showVal, bool(flags & 1));
  // Bit 2 means name and share together, so flags 4 turn on c:showCatName here and c:showPercent
  // below; 16 is the name alone and 2 the share alone.
  PutSetting(tree, *labels, c::el::showCatName, bool(flags & (4 | 16)));
  PutSetting(tree, *labels, c::el::showSerName, bool(flags & 64));
  PutSetting(tree, *labels, c::el::showPercent, bool(flags & (2 | 4)));
  PutSetting(tree, *labels, c::el::showBubbleSize, bool(flags & 32));
}

// `series` is the one that describes the trendline, not the one it follows. The constructor has
// made sure that it has the record read here.
void OldChartGroups::PutTrendline(Tree& tree, const Node& node, const ChartRecord& series) const {
  constexpr XML::Token kKinds[] = {tok::linear, tok::exp, tok::log, tok::power, tok::movingAvg};
  constexpr uint8_t kPolynomial = 0, kAverage = 4;
  const ChartRecord& record = *series.Child(ChartId::trendline);
  const auto kind = record.Get<uint8_t>(0), order = record.Get<uint8_t>(1);
  const Node& line = tree.Insert(node, c::el::trendline);
  // Kind 0 covers straight lines and polynomials, told apart by the order: order 1 gives linear,
  // order 3 gives poly with c:order 3. For kind 4 the same byte is the period. A kind beyond the
  // table is drawn as linear.
  const bool is_polynomial = kind == kPolynomial && order > 1;
  PutSetting(tree, line, c::el::trendlineType, is_polynomial ? tok::poly : kKinds[kind < std::size(kKinds) ? kind : 0]);
  if (is_polynomial) PutSetting(tree, line, c::el::order, uint32_t{order});
  if (kind == kAverage) PutSetting(tree, line, c::el::period, uint32_t{order});
  // A number that isn't finite means that no intercept is set.
  if (const double intercept = record.Get<double>(2); std::isfinite(intercept))
    PutSetting(tree, line, c::el::intercept, intercept);
  PutSetting(tree, line, c::el::dispEq, bool(record.Get<uint8_t>(10)));
  PutSetting(tree, line, c::el::dispRSqr, bool(record.Get<uint8_t>(11)));
  PutSetting(tree, line, c::el::forward, record.Get<double>(12));
  PutSetting(tree, line, c::el::backward, record.Get<double>(20));
  if (const ChartRecord* name = series.Child(ChartId::text)) {
    ByteReader reader = name->record.Read(2);
    tree.SetText(tree.Insert(line, c::el::name), ReadShortText(reader));
  }
  m_look.Put(tree, line, series.Child(ChartId::format));
}

}  // namespace qox::Legacy
