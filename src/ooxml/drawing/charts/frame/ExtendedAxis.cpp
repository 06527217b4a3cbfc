/*
 * Reads one cx:axis into the axis model, as an axis of categories or of values according to the
 * scaling element it holds. That choice decides the side, which scale settings are read, the style
 * entry asked of the look and the line used when none is stated. Partners and crossings are left
 * unset, as they need the series. A shown axis with a title also adds a box to the chart.
 */
#include "ooxml/drawing/charts/frame/ExtendedAxis.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/cs.h"
#include "io/schema/office/cx.h"
#include "ooxml/drawing/charts/frame/ChartTitles.h"
#include "ooxml/drawing/charts/look/ChartElements.h"
#include "ooxml/values/Record.h"

namespace qox::OOXML {

namespace {

namespace cs = XML::cs;
namespace cx = XML::cx;
namespace tok = XML::tok;
using Layout::ChartAxis;
using Layout::ChartTicks;
using XML::Node;

constexpr Layout::ChartLine kUsualLine{0xFFD9D9D9, 30};

// Lengths may say "auto", which is none.
std::optional<double> ReadLength(const Node& scaling, XML::Attribute<double> attribute) {
  const std::optional<double> value = scaling.Get(attribute);
  return value && std::isfinite(*value) ? value : std::nullopt;
}

ChartTicks ReadTicks(const Node& axis, XML::Name name) {
  constexpr TokenRow<ChartTicks> kTicks[] = {
      {tok::cross, ChartTicks::across}, {tok::in, ChartTicks::inside}, {tok::out, ChartTicks::outside}};
  // Only the three kinds in the table give marks. A missing element or type gives none.
  return Map(kTicks, ReadValue(&axis, name, cx::TickMarks::type), ChartTicks::none);
}

double ReadDisplayUnit(const Node& axis) {
  constexpr TokenRow<double> kUnits[] = {{tok::hundreds, 1e2},         {tok::thousands, 1e3}, {tok::tenThousands, 1e4},
                                         {tok::hundredThousands, 1e5}, {tok::millions, 1e6},  {tok::tenMillions, 1e7},
                                         {tok::hundredMillions, 1e8},  {tok::billions, 1e9},  {tok::trillions, 1e12}};
  // 0 stands for no unit, whether the element is missing or its unit is unknown.
  return Map(kUnits, ReadValue(&axis, cx::el::units, cx::AxisUnits::unit), 0);
}

}  // namespace

std::optional<ChartAxis> ReadExtendedAxis(const Node& node, const ExtendedLook& look, Layout::Chart& into) {
  // An axis with both elements is treated as one of categories, and its value scaling is ignored.
  const Node *categories = node.Child(cx::el::catScaling), *values = node.Child(cx::el::valScaling);
  if (!categories && !values) return {};
  ChartAxis axis;
  axis.id = node.Get(cx::Axis::id).value_or(0);
  axis.has_categories = categories;
  axis.is_shown = !node.Get(cx::Axis::hidden).value_or(false);
  axis.side = categories ? Layout::Direction::down : Layout::Direction::left;
  if (categories) {
    // The file has the gap as a fraction and the model takes it times 100: 0.5 becomes 50. A gap
    // that is missing or "auto" becomes 0.
    axis.gap = ReadLength(*categories, cx::CategoryAxisScaling::gapWidth).value_or(0) * 100;
  } else {
    // Limits and steps that aren't stated stay empty rather than 0, so that a stated 0 can be told
    // from none.
    axis.least = ReadLength(*values, cx::ValueAxisScaling::min);
    axis.most = ReadLength(*values, cx::ValueAxisScaling::max);
    axis.step = ReadLength(*values, cx::ValueAxisScaling::majorUnit);
    axis.small_step = ReadLength(*values, cx::ValueAxisScaling::minorUnit);
    axis.display_unit = ReadDisplayUnit(node);
  }
  const XML::Name entry = categories ? cs::el::categoryAxis : cs::el::valueAxis;
  // Labels are asked for by the mere presence of the element.
  if (!node.Child(cx::el::tickLabels)) axis.labels = ChartAxis::Labels::none;
  // A format linked to its source is not taken over, so axis.format keeps its initial value then.
  if (const Node* format = node.Child(cx::el::numFmt);
      format && !format->Get(cx::NumberFormat::sourceLinked).value_or(false))
    axis.format = format->Get(cx::NumberFormat::formatCode).value_or(StringRef()).ToStdString();
  axis.turn = ReadTurn(node.Child(cx::el::txPr));
  axis.style = look.GetStyle(&node, entry);
  // Without a line of their own or from the style, axes of categories get the gray one, while
  // those of values get a default ChartLine.
  axis.line = look.GetLine(&node, entry, categories ? kUsualLine : Layout::ChartLine());
  axis.ticks = ReadTicks(node, cx::el::majorTickMarks);
  axis.small_ticks = ReadTicks(node, cx::el::minorTickMarks);
  if (const Node* grid = node.Child(cx::el::majorGridlines))
    axis.grid = look.GetLine(grid, cs::el::gridlineMajor, kUsualLine);
  if (const Node* grid = node.Child(cx::el::minorGridlines))
    axis.small_grid = look.GetLine(grid, cs::el::gridlineMinor, kUsualLine);
  // A hidden axis must not get this far, since reading the title adds its box to the chart at
  // once.
  if (const Node* title = node.Child(cx::el::title); title && axis.is_shown)
    axis.title = ReadExtendedTitle(*title, look.GetText(title, cs::el::axisTitle), "Axis Title", look.GetBase(), into);
  return axis;
}

}  // namespace qox::OOXML
