/*
 * Reads an axis of a c:chartSpace chart into the axis model: its scale, where it crosses its
 * partner, its labels, marks, lines and title. ReadAxis first settles the kind of axis and whether
 * it is shown, since the side, the look of the grid and the title depend on these. The helpers
 * then fill separate fields of the same ChartAxis. What the file leaves out gets a fallback here
 * or stays empty, and a title adds a box to the chart.
 */
#include "ooxml/drawing/charts/frame/ReadAxis.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/cs.h"
#include "ooxml/drawing/charts/frame/ChartTitles.h"
#include "ooxml/drawing/charts/look/ChartElements.h"
#include "ooxml/values/Record.h"

namespace qox::OOXML {

namespace {

namespace c = XML::c;
namespace tok = XML::tok;
using Layout::ChartAxis;
using Layout::ChartTimeUnit;
using Layout::Direction;
using XML::Node;

constexpr Layout::ChartLine kUsualLine{0xFF868686, 30}, kUsualSmallGrid{0xFFBBBBBB, 30};

ChartTimeUnit ReadTimeUnit(const Node& node, XML::Name name) {
  constexpr TokenRow<ChartTimeUnit> kUnits[] = {
      {tok::days, ChartTimeUnit::days}, {tok::months, ChartTimeUnit::months}, {tok::years, ChartTimeUnit::years}};
  return Map(kUnits, ReadValue(&node, name, c::TimeUnit::val), ChartTimeUnit::none);
}

Layout::ChartTicks ReadTicks(const Node& node, XML::Name name, Layout::ChartTicks usual) {
  using Layout::ChartTicks;
  constexpr TokenRow<ChartTicks> kTicks[] = {
      {tok::none, ChartTicks::none}, {tok::in, ChartTicks::inside}, {tok::out, ChartTicks::outside}};
  // Three cases are kept apart: without the element `usual` holds, with a value from the table
  // that one holds, and an element with another value or none at all means across. So an empty
  // c:majorTickMark gives marks across the axis, but a missing one gives them outside.
  return node.Child(name) ? Map(kTicks, ReadValue(&node, name, c::TickMark::val), ChartTicks::across) : usual;
}

double ReadDisplayUnit(const Node& node) {
  constexpr TokenRow<double> kUnits[] = {{tok::hundreds, 1e2},         {tok::thousands, 1e3}, {tok::tenThousands, 1e4},
                                         {tok::hundredThousands, 1e5}, {tok::millions, 1e6},  {tok::tenMillions, 1e7},
                                         {tok::hundredMillions, 1e8},  {tok::billions, 1e9},  {tok::trillions, 1e12}};
  const Node* units = node.Child(c::el::dispUnits);
  // A custom unit wins over a built-in one, but only if it is above 0. With 500 and "thousands"
  // the result is 500; with 0 and "thousands" it is 1000. 0 as the result means no unit.
  const double own = ReadValue(units, c::el::custUnit, c::Double::val).value_or(0);
  return own > 0 ? own : Map(kUnits, ReadValue(units, c::el::builtInUnit, c::BuiltInUnit::val), 0);
}

void ReadScale(const Node& node, ChartAxis& axis) {
  const Node* scaling = node.Child(c::el::scaling);
  axis.is_reversed = ReadValue(scaling, c::el::orientation, c::Orientation::val) == tok::maxMin;
  // Limits and steps stay empty if they are missing or not finite, as ReadValue drops infinities
  // and NaN. A logarithm base that is missing becomes 0 instead.
  axis.least = ReadValue(scaling, c::el::min, c::Double::val);
  axis.most = ReadValue(scaling, c::el::max, c::Double::val);
  axis.log_base = ReadValue(scaling, c::el::logBase, c::LogBase::val).value_or(0);
  axis.step = ReadValue(&node, c::el::majorUnit, c::AxisUnit::val);
  axis.small_step = ReadValue(&node, c::el::minorUnit, c::AxisUnit::val);
  axis.base_unit = ReadTimeUnit(node, c::el::baseTimeUnit);
  axis.step_unit = ReadTimeUnit(node, c::el::majorTimeUnit);
  axis.small_step_unit = ReadTimeUnit(node, c::el::minorTimeUnit);
  axis.display_unit = ReadDisplayUnit(node);
}

void ReadCrossing(const Node& node, ChartAxis& axis) {
  using Crossing = ChartAxis::Crossing;
  constexpr TokenRow<Crossing> kCrossings[] = {{tok::min, Crossing::at_least}, {tok::max, Crossing::at_most}};
  axis.partner = ReadValue(&node, c::el::crossAx, c::UnsignedInt::val).value_or(0);
  axis.crossing = Map(kCrossings, ReadValue(&node, c::el::crosses, c::Crosses::val), Crossing::automatic);
  // An exact value wins over c:crosses, so this must come after the line above. The test is for
  // presence, not for the value: with "max" and a crossesAt of 0 the axis crosses at 0.
  if (const auto value = ReadValue(&node, c::el::crossesAt, c::Double::val))
    axis.crossing = Crossing::at_value, axis.crossing_value = *value;
  axis.meets_middle = ReadValue(&node, c::el::crossBetween, c::CrossBetween::val) == tok::midCat;
}

void ReadAxisLabels(const Node& node, const ChartLook& look, ChartAxis& axis) {
  using Labels = ChartAxis::Labels;
  constexpr TokenRow<Labels> kPlaces[] = {
      {tok::high, Labels::high}, {tok::low, Labels::low}, {tok::none, Labels::none}};
  // A position that is missing or not in the table puts the labels beside the axis.
  axis.labels = Map(kPlaces, ReadValue(&node, c::el::tickLblPos, c::TickLblPos::val), Labels::beside_axis);
  if (const Node* format = node.Child(c::el::numFmt); format && !format->Get(c::NumFmt::sourceLinked).value_or(false))
    axis.format = format->Get(c::NumFmt::formatCode).value_or(StringRef()).ToStdString();
  axis.turn = ReadTurn(node.Child(c::el::txPr));
  axis.style = look.GetStyle(&node);
  axis.labels_every = ReadValue(&node, c::el::tickLblSkip, c::Skip::val).value_or(0);
  // Kept at 1 or more, so a stated 0 becomes 1. The number for labels has no such bound, and there
  // 0 also stands for a missing element.
  axis.marks_every = std::max(ReadValue(&node, c::el::tickMarkSkip, c::Skip::val).value_or(1), 1u);
}

// The style of a chart speaks of the lines beside values only.
const Node* FindGridLook(const Node& grid, XML::Name usual, const ChartAxis& axis, const ChartLook& look) {
  const Node* own = grid.Child(c::el::spPr);
  // The grid's own c:spPr comes first. A grid of categories without one gets null, with which
  // GetLine returns the usual line unchanged.
  return own || axis.has_categories ? own : look.FindUsualLook(usual);
}

}  // namespace

ChartAxis ReadAxis(const Node& node, const ChartLook& look, Layout::Chart& into) {
  constexpr TokenRow<Direction> kSides[] = {
      {tok::l, Direction::left}, {tok::t, Direction::up}, {tok::r, Direction::right}, {tok::b, Direction::down}};
  ChartAxis axis;
  axis.id = ReadValue(&node, c::el::axId, c::UnsignedInt::val).value_or(0);
  // Everything but c:valAx has categories, so an axis of dates has both flags set. Set before the
  // side and the grids, which rely on it.
  axis.has_categories = node.GetName() != c::el::valAx;
  axis.has_dates = node.GetName() == c::el::dateAx;
  // A position that is missing or unknown puts categories at the bottom and values at the left.
  axis.side = Map(kSides, ReadValue(&node, c::el::axPos, c::AxPos::val),
                  axis.has_categories ? Direction::down : Direction::left);
  axis.is_shown = !IsOn(&node, c::el::delete_);
  ReadScale(node, axis);
  ReadCrossing(node, axis);
  ReadAxisLabels(node, look, axis);
  axis.ticks = ReadTicks(node, c::el::majorTickMark, Layout::ChartTicks::outside);
  axis.small_ticks = ReadTicks(node, c::el::minorTickMark, Layout::ChartTicks::none);
  // Goes through GetFrameLine, unlike the grids, so that a numbered style with a text colour of
  // its own also colours the axis.
  axis.line = look.GetFrameLine(node.Child(c::el::spPr), kUsualLine);
  if (const Node* grid = node.Child(c::el::majorGridlines))
    axis.grid = look.GetLine(FindGridLook(*grid, XML::cs::el::gridlineMajor, axis, look), kUsualLine);
  // Small grids have a lighter usual line than the main ones.
  if (const Node* grid = node.Child(c::el::minorGridlines))
    axis.small_grid = look.GetLine(FindGridLook(*grid, XML::cs::el::gridlineMinor, axis, look), kUsualSmallGrid);
  // Reading a title adds a box to the chart, so the title of a deleted axis is not read at all.
  if (const Node* title = node.Child(c::el::title); title && axis.is_shown)
    axis.title = ReadTitle(*title, look.GetTitleText(false), "Axis Title", look, into);
  return axis;
}

}  // namespace qox::OOXML
