/*
 * Writes the axes of one pair of an old chart. The constructor sorts the axis records by kind and
 * learns from the groups whether bars lie, whether points need two axes of values, and whether a
 * pie needs no axes. GetIds gives the groups the same numbers that Put later writes into the axes,
 * which is what ties the two together. Put sends its axes through PutAxis, which picks the element
 * and adds scale, crossing, title and look. The object keeps pointers into the pair's records, so
 * these must outlive it.
 */
#include "legacy/excel/chart/frame/OldAxes.h"

#include <cmath>

#include "io/schema/office/Tokens.h"
#include "legacy/excel/chart/ChartSetting.h"

namespace qox::Legacy {

namespace {

namespace c = XML::c;
namespace tok = XML::tok;
using XML::Name;
using XML::Node;
using XML::Tree;

// The bits from 4 on. PutScale tests bits 0 to 3, one for each number of the scale, by their
// values.
enum RangeFlag : uint16_t { e_auto_crossing = 1 << 4, e_log = 1 << 5, e_reversed = 1 << 6, e_crosses_at_end = 1 << 7 };

// Of an axis of dates: which of its settings are automatic, and whether it is one
enum DateFlag : uint16_t {
  e_auto_step = 1 << 2,
  e_auto_small_step = 1 << 3,
  e_has_dates = 1 << 4,
  e_auto_base = 1 << 5
};

// 16 bits each: least and last date, step and its unit, small step and its unit, unit of the axis, crossing, flags
void PutDates(Tree& tree, const Node& node, const ChartRecord& dates) {
  // A set flag means automatic, and that setting is then left out for the reader of the chart to
  // choose. A step and its unit are written or left out together.
  const auto flags = dates.Get<uint16_t>(16);
  const auto put_unit = [&](Name name, size_t offset) {
    constexpr XML::Token kUnits[] = {tok::days, tok::months, tok::years};
    const auto unit = dates.Get<uint16_t>(offset);
    // An unknown unit is skipped, while the step before it stays.
    if (unit < std::size(kUnits)) PutSetting(tree, node, name, kUnits[unit]);
  };
  if (!(flags & e_auto_base)) put_unit(c::el::baseTimeUnit, 12);
  if (!(flags & e_auto_step)) {
    PutSetting(tree, node, c::el::majorUnit, double(dates.Get<uint16_t>(4)));
    put_unit(c::el::majorTimeUnit, 6);
  }
  if (!(flags & e_auto_small_step)) {
    PutSetting(tree, node, c::el::minorUnit, double(dates.Get<uint16_t>(8)));
    put_unit(c::el::minorTimeUnit, 10);
  }
}

// Without a record no flag is set. As this also reads as "not automatic", callers check the record
// itself before they take numbers from it.
uint16_t GetRangeFlags(const ChartRecord* range) { return range ? range->Get<uint16_t>(40) : 0; }

}  // namespace

OldAxes::OldAxes(const ChartRecord& axes, uint32_t number, const OldChartLook& look)
    : m_axes(axes), m_number(number), m_look(look) {
  // The first axis of a kind counts and later ones are ignored. The check against e_series comes
  // first, as it also keeps the index within m_found.
  for (const ChartRecord* axis : axes.Children(ChartId::axis))
    if (const auto kind = axis->Get<uint16_t>(0); kind <= e_series && !m_found[kind]) m_found[kind] = axis;
  // One group is enough to set a flag for the whole pair, since its groups share the axes.
  for (const ChartRecord* group : axes.Children(ChartId::group)) {
    const ChartRecord* bars = group->Child(ChartId::bars);
    m_lies |= bars && bars->Get<uint16_t>(4) & 1;
    m_has_points |= group->Child(ChartId::points) != nullptr;
    m_is_round |= group->Child(ChartId::pie) || group->Child(ChartId::two_pies);
  }
}

std::vector<uint32_t> OldAxes::GetIds() const {
  // The first pair has the ids 1, 2 and 3, the second one 11, 12 and 13. The first two are listed
  // even when the file has no such axis, as Put then writes a deleted one under that id.
  std::vector<uint32_t> ids{GetId(e_across), GetId(e_values)};
  if (m_found[e_series]) ids.push_back(GetId(e_series));
  return ids;
}

void OldAxes::Put(Tree& tree, const Node& area) const {
  // Pies have no axes.
  if (m_is_round) return;
  PutAxis(tree, area, e_across, m_found[e_across]);
  PutAxis(tree, area, e_values, m_found[e_values]);
  // Unlike the other two, a missing axis of series isn't replaced by a deleted one; GetIds leaves
  // it out under the same condition.
  if (m_found[e_series]) PutAxis(tree, area, e_series, m_found[e_series]);
}

// One that the file doesn't have isn't shown.
const Node& OldAxes::PutAxis(Tree& tree, const Node& area, Kind kind, const ChartRecord* axis) const {
  // With points the axis across also carries values instead of categories.
  const bool has_values = kind == e_values || m_has_points;
  const ChartRecord* dates = axis && kind == e_across && !has_values ? axis->Child(ChartId::dates) : nullptr;
  // The record may be there without the axis being one of dates; then it is written as an axis of
  // categories.
  if (dates && !(dates->Get<uint16_t>(16) & e_has_dates)) dates = nullptr;
  const Node& node = tree.Insert(area, has_values         ? c::el::valAx
                                       : dates            ? c::el::dateAx
                                       : kind == e_series ? c::el::serAx
                                                          : c::el::catAx);
  // Usually the values stand upright at the left and the categories lie at the bottom. Lying bars
  // swap the two, and the second pair moves to the opposite side: its values then stand at the
  // top.
  const bool is_upright = (kind == e_values) != m_lies, is_second = m_number > 0;
  PutSetting(tree, node, c::el::axId, GetId(kind));
  PutSetting(tree, node, c::el::delete_, axis == nullptr);
  PutSetting(tree, node, c::el::axPos, is_upright ? (is_second ? tok::r : tok::l) : is_second ? tok::t : tok::b);
  // Across and series both name the axis of values as the one they cross, and that one names the
  // axis across.
  PutSetting(tree, node, c::el::crossAx, GetId(kind == e_values ? e_across : e_values));
  PutScale(tree, node, axis);
  PutCrossing(tree, node, kind);
  // A deleted axis still has its id, scale and crossing, as the others refer to it. What follows
  // needs its record.
  if (!axis) return node;
  PutTitle(tree, node, kind);
  PutLook(tree, node, *axis);
  if (dates) {
    PutDates(tree, node, *dates);
    // The steps of dates were just written, so the skips of categories below don't apply.
    return node;
  }
  const ChartRecord* categories = axis->Child(ChartId::category_range);
  if (!has_values && categories) {
    const auto names = categories->Get<int16_t>(2), ticks = categories->Get<int16_t>(4);
    const ChartRecord* labels = axis->Child(ChartId::category_labels);
    const bool is_automatic = labels && labels->Get<uint16_t>(8) & 1;
    // Names are skipped by a fixed count unless the labels are marked as automatic. The ticks have
    // no such flag here, so their count is written whenever it is positive.
    if (names > 0 && !is_automatic) PutSetting(tree, node, c::el::tickLblSkip, uint32_t(names));
    if (ticks > 0) PutSetting(tree, node, c::el::tickMarkSkip, uint32_t(ticks));
  }
  return node;
}

void OldAxes::PutScale(Tree& tree, const Node& node, const ChartRecord* axis) const {
  constexpr uint16_t kReversedCategories = 1 << 2;
  const ChartRecord* range = axis ? axis->Child(ChartId::value_range) : nullptr;
  const ChartRecord* categories = axis ? axis->Child(ChartId::category_range) : nullptr;
  const uint16_t flags = GetRangeFlags(range);
  // Axes of values and of categories keep this flag in different records.
  const bool is_reversed = flags & e_reversed || (categories && categories->Get<uint16_t>(6) & kReversedCategories);
  const Node& scale = tree.Insert(node, c::el::scaling);
  PutSetting(tree, scale, c::el::orientation, is_reversed ? tok::maxMin : tok::minMax);
  // An axis without a range, such as one of categories, ends here with just its direction.
  if (!range) return;
  const auto get = [&](size_t number) {
    const double value = range->Get<double>(8 * number);
    // On a logarithmic axis the exponents are stored: 3 stands for 1000.
    return flags & e_log ? std::pow(10, value) : value;
  };
  if (flags & e_log) PutSetting(tree, scale, c::el::logBase, 10.0);
  // A set bit means that the number is automatic and is left out. The steps go into the axis
  // itself and not into its scaling, as the format wants it.
  if (!(flags & 1)) PutSetting(tree, scale, c::el::min, get(0));
  if (!(flags & 2)) PutSetting(tree, scale, c::el::max, get(1));
  if (!(flags & 4)) PutSetting(tree, node, c::el::majorUnit, get(2));
  if (!(flags & 8)) PutSetting(tree, node, c::el::minorUnit, get(3));
}

// Where an axis crosses the other one is said by that one.
void OldAxes::PutCrossing(Tree& tree, const Node& node, Kind kind) const {
  // For the axis across and that of series the other one is the axis of values. If the file
  // doesn't have it, both records are null and the crossing becomes automatic.
  const ChartRecord* other = m_found[kind == e_values ? e_across : e_values];
  const ChartRecord* categories = other ? other->Child(ChartId::category_range) : nullptr;
  const ChartRecord* range = other ? other->Child(ChartId::value_range) : nullptr;
  const uint16_t flags = GetRangeFlags(range);
  const bool is_at_end = flags & e_crosses_at_end || (categories && categories->Get<uint16_t>(6) & 2);
  // The end wins over a stated place, and that over the automatic one. A place among categories
  // counts from 2 on, because 1 is the first category, where the axis crosses anyway. The fifth
  // double of a range, at 32, is the place; with a logarithmic axis a stored 2 means 100.
  if (is_at_end)
    PutSetting(tree, node, c::el::crosses, tok::max);
  else if (range && !(flags & e_auto_crossing))
    PutSetting(tree, node, c::el::crossesAt,
               flags & e_log ? std::pow(10, range->Get<double>(32)) : range->Get<double>(32));
  else if (categories && categories->Get<int16_t>(0) > 1)
    PutSetting(tree, node, c::el::crossesAt, double(categories->Get<int16_t>(0)));
  else
    PutSetting(tree, node, c::el::crosses, tok::autoZero);
  // Whether values cross between categories or on them is a flag of the categories, but the format
  // keeps it at the axis of values.
  if (kind == e_values && categories)
    PutSetting(tree, node, c::el::crossBetween, categories->Get<uint16_t>(6) & 1 ? tok::between : tok::midCat);
}

void OldAxes::PutLook(Tree& tree, const Node& node, const ChartRecord& axis) const {
  const ChartRecord* line_kind = nullptr;
  // The order of the records matters: an axis line says what the next line belongs to. Taking the
  // kind out with the exchange uses it up, so a further line without its own announcement is
  // skipped.
  for (const ChartRecord& child : axis.children) {
    if (child.record.id == ChartId::axis_line) line_kind = &child;
    if (child.record.id != ChartId::line || !line_kind) continue;
    const auto kind = std::exchange(line_kind, nullptr)->Get<uint16_t>(0);
    if (kind > 2) continue;
    // Gridlines have no flag of their own: they exist because the file has a line for them.
    const Node& holder =
        kind == 0 ? node : tree.Insert(node, kind == 1 ? c::el::majorGridlines : c::el::minorGridlines);
    m_look.PutLine(tree, tree.Insert(holder, c::el::spPr), child);
  }
  if (const ChartRecord* format = axis.Child(ChartId::number_format)) {
    const std::string code = m_look.GetWorkbook().FindNumberCode(format->Get<uint16_t>(0));
    if (!code.empty()) {
      const Node& number = tree.Insert(node, c::el::numFmt);
      tree.Set(number, c::NumFmt::formatCode, code);
      // Not linked, so that the format stated here holds instead of that of the cells.
      tree.Set(number, c::NumFmt::sourceLinked, false);
    }
  }
  const ChartRecord* tick = axis.Child(ChartId::tick);
  if (!tick) return m_look.PutFont(tree, node, axis);
  constexpr XML::Token kTicks[] = {tok::none, tok::in, tok::out, tok::cross};
  constexpr XML::Token kPlaces[] = {tok::none, tok::low, tok::high, tok::nextTo};
  constexpr uint16_t kTurnsItself = 1 << 5;
  const auto find = [&](size_t place, const auto& names) {
    const auto code = tick->Get<uint8_t>(place);
    // Codes from 4 on count as 0, which is none in both tables.
    return names[code < 4 ? code : 0];
  };
  PutSetting(tree, node, c::el::majorTickMark, find(0, kTicks));
  PutSetting(tree, node, c::el::minorTickMark, find(1, kTicks));
  PutSetting(tree, node, c::el::tickLblPos, find(2, kPlaces));
  // With the flag set the angle is 0, so no rotation is written and the reader may turn the names.
  m_look.PutFont(tree, node, axis, tick->Get<uint16_t>(24) & kTurnsItself ? 0 : GetTextAngle(tick->Get<uint16_t>(28)));
}

void OldAxes::PutTitle(Tree& tree, const Node& node, Kind kind) const {
  // By kind: the title across has link 3, that of values 2, that of series 7.
  constexpr uint16_t kLinks[] = {3, 2, 7};
  for (const ChartRecord* label : m_axes.Children(ChartId::label)) {
    const ChartRecord* link = label->Child(ChartId::link);
    if (!link || link->Get<uint16_t>(0) != kLinks[kind]) continue;
    const Node& title = tree.Insert(node, c::el::title);
    if (!m_look.PutText(tree, title, *label)) {
      // PutText needs a parent, so the title is made first and taken back when the label has no
      // text. The search goes on, and the first label with a text ends it.
      tree.Remove(title);
      continue;
    }
    PutSetting(tree, title, c::el::overlay, false);
    return m_look.Put(tree, title, label->Child(ChartId::frame));
  }
}

}  // namespace qox::Legacy
