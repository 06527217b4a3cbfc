/*
 * Turns the record that says how a group of series is drawn into an element of the new chart and
 * its settings. FindGroupKind comes first: it looks for a known record among the children of the
 * group and returns it with the name of the element and the look of its series. PutGroupSettings
 * then takes that result, together with the same group, and writes what holds for the whole group
 * into a node the caller has inserted. It uses the record without a check, so a kind with a null
 * record must not get there.
 */
#include "legacy/excel/chart/series/GroupKind.h"

#include "io/schema/office/Tokens.h"
#include "legacy/excel/chart/ChartSetting.h"

namespace qox::Legacy {

namespace {

namespace c = XML::c;
namespace tok = XML::tok;
using XML::Name;
using XML::Node;
using XML::Tree;

// Bit 1 wins over bit 0, so 3 is percentStacked as well; `usual` is for flags with neither.
void PutGrouping(Tree& tree, const Node& node, uint16_t flags, XML::Token usual) {
  PutSetting(tree, node, c::el::grouping, flags & 2 ? tok::percentStacked : flags & 1 ? tok::stacked : usual);
}

void PutBars(Tree& tree, const Node& node, const ChartRecord& bars, const ChartRecord* depth) {
  constexpr uint16_t kStandTogether = 1 << 1;
  const auto flags = bars.Get<uint16_t>(4);
  const bool is_deep = depth && !(depth->Get<uint16_t>(12) & kStandTogether);
  PutSetting(tree, node, c::el::barDir, flags & 1 ? tok::bar : tok::col);
  // Bit 0 says that bars lie, so the bits for stacking are shifted down to where PutGrouping looks
  // for them: flags 6 become 3, which gives percentStacked.
  PutGrouping(tree, node, flags >> 1, is_deep ? tok::standard : tok::clustered);
  PutSetting(tree, node, c::el::gapWidth, uint32_t{depth ? depth->Get<uint16_t>(10) : bars.Get<uint16_t>(2)});
  // The sign turns round: -100 in the record becomes an overlap of 100. With depth there is none,
  // as c:bar3DChart has no such element.
  if (!depth) PutSetting(tree, node, c::el::overlap, -int32_t{bars.Get<int16_t>(0)});
}

void PutTwoPies(Tree& tree, const Node& node, const ChartRecord& pies) {
  constexpr XML::Token kSplits[] = {tok::pos, tok::val, tok::percent, tok::cust};
  const auto split = pies.Get<uint16_t>(2);
  PutSetting(tree, node, c::el::ofPieType, pies.Get<uint8_t>(0) == 2 ? tok::bar : tok::pie);
  PutSetting(tree, node, c::el::gapWidth, uint32_t{pies.Get<uint16_t>(10)});
  PutSetting(tree, node, c::el::secondPieSize, uint32_t{pies.Get<uint16_t>(8)});
  // An automatic division gets neither type nor place. The check of the range guards `limits` too,
  // which has to keep the order of kSplits.
  if (pies.Get<uint8_t>(1) || split >= std::size(kSplits)) return;
  PutSetting(tree, node, c::el::splitType, kSplits[split]);
  const double limits[] = {double(pies.Get<int16_t>(4)), pies.Get<double>(12), double(pies.Get<int16_t>(6)), 0};
  PutSetting(tree, node, c::el::splitPos, limits[split]);
}

void PutBubbles(Tree& tree, const Node& node, const ChartRecord& points) {
  PutSetting(tree, node, c::el::bubbleScale, uint32_t{points.Get<uint16_t>(0)});
  PutSetting(tree, node, c::el::showNegBubbles, bool(points.Get<uint16_t>(4) & 2));
  PutSetting(tree, node, c::el::sizeRepresents, points.Get<uint16_t>(2) == 2 ? tok::w : tok::area);
}

}  // namespace

// The first row whose record is in the group wins. The record returned still belongs to the group,
// which has to outlive the kind; without a known one it is null.
GroupKind FindGroupKind(const ChartRecord& group) {
  struct Row {
    uint16_t id;
    Name flat, deep;
    GroupKind::Look look;
  };
  // Where both names are the same, depth doesn't change the element.
  constexpr Row kRows[] = {{ChartId::bars, c::el::barChart, c::el::bar3DChart, GroupKind::e_areas},
                           {ChartId::lines, c::el::lineChart, c::el::lineChart, GroupKind::e_lines},
                           {ChartId::pie, c::el::pieChart, c::el::pie3DChart, GroupKind::e_pie},
                           {ChartId::areas, c::el::areaChart, c::el::area3DChart, GroupKind::e_areas},
                           {ChartId::points, c::el::scatterChart, c::el::scatterChart, GroupKind::e_lines},
                           {ChartId::radar, c::el::radarChart, c::el::radarChart, GroupKind::e_lines},
                           {ChartId::filled_radar, c::el::radarChart, c::el::radarChart, GroupKind::e_areas},
                           {ChartId::surface, c::el::surfaceChart, c::el::surface3DChart, GroupKind::e_areas},
                           {ChartId::two_pies, c::el::ofPieChart, c::el::ofPieChart, GroupKind::e_pie}};
  const bool is_deep = group.Child(ChartId::depth);
  for (const Row& row : kRows) {
    const ChartRecord* record = group.Child(row.id);
    if (!record) continue;
    GroupKind kind{record, is_deep ? row.deep : row.flat, row.look};
    kind.has_points = row.id == ChartId::points;
    kind.has_bubbles = kind.has_points && record->Get<uint16_t>(4) & 1;
    // Bubbles come from the same record as points but are filled, so they replace both the name
    // and the look of the row.
    if (kind.has_bubbles) kind.name = c::el::bubbleChart, kind.look = GroupKind::e_areas;
    // A hole above 0 percent makes a ring, and this replaces the name with depth too.
    if (row.id == ChartId::pie && record->Get<uint16_t>(2)) kind.name = c::el::doughnutChart;
    return kind;
  }
  return {};
}

void PutGroupSettings(Tree& tree, const Node& node, const ChartRecord& group, const GroupKind& kind) {
  const ChartRecord& record = *kind.record;
  const ChartRecord* depth = group.Child(ChartId::depth);
  const uint16_t id = record.record.id;
  if (!kind.has_points && id != ChartId::surface && id != ChartId::radar && id != ChartId::filled_radar)
    PutSetting(tree, node, c::el::varyColors, bool(group.Get<uint16_t>(16) & 1));
  if (id == ChartId::bars) PutBars(tree, node, record, depth);
  if (id == ChartId::lines || id == ChartId::areas) PutGrouping(tree, node, record.Get<uint16_t>(0), tok::standard);
  // c:pie3DChart has no first angle.
  if (id == ChartId::pie && !depth) PutSetting(tree, node, c::el::firstSliceAng, uint32_t{record.Get<uint16_t>(0)});
  if (kind.name == c::el::doughnutChart) PutSetting(tree, node, c::el::holeSize, uint32_t{record.Get<uint16_t>(2)});
  if (id == ChartId::two_pies) PutTwoPies(tree, node, record);
  // Bubbles have has_points set as well, so they must be asked for first.
  if (kind.has_bubbles)
    PutBubbles(tree, node, record);
  else if (kind.has_points)
    PutSetting(tree, node, c::el::scatterStyle, tok::lineMarker);
  if (id == ChartId::radar) PutSetting(tree, node, c::el::radarStyle, tok::marker);
  if (id == ChartId::filled_radar) PutSetting(tree, node, c::el::radarStyle, tok::filled);
}

}  // namespace qox::Legacy
