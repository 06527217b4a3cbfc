/*
 * Fills the model of a chart from its XML: look of the whole, plot with axes and series, then
 * title and legend. FillChart sets up one ChartLook, which the other functions ask for fills,
 * lines and text styles. The order matters, because the title depends on the series that ReadPlot
 * has put into the model. Without a plot area it throws; without series it stops after the frame
 * and the plot.
 */
#include "ooxml/drawing/charts/build/ChartReader.h"

#include "base/core/Exception.h"
#include "io/schema/office/Tokens.h"
#include "ooxml/drawing/charts/frame/ChartTitles.h"
#include "ooxml/drawing/charts/frame/ReadAxis.h"
#include "ooxml/drawing/charts/look/ChartElements.h"
#include "ooxml/drawing/charts/series/SeriesLabels.h"
#include "ooxml/drawing/charts/series/SeriesReader.h"
#include "ooxml/values/Record.h"

namespace qox::OOXML {

namespace {

namespace c = XML::c;
namespace tok = XML::tok;
using Layout::ChartModel;
using XML::Node;

// Further axes in a file are ignored.
constexpr size_t kMostAxes = 100;
constexpr uint32_t kLightGray = 0xFFD9D9D9, kWhite = 0xFFFFFFFF;

// Pies with depth lie flat in a low place. Seen from above, they need a higher one.
void RaisePlot(Layout::Vec size, Layout::ChartPlace& plot) {
  constexpr double kMost = 1.7;
  if (!plot.top || !plot.width || !plot.height || size.y <= 0) return;
  // In a chart of 400 by 200, a plot with width 0.5 and height 0.3 would be as high as wide at
  // 1.0, but may grow only to 0.3 * 1.7 = 0.51.
  const double height = std::min({*plot.width * size.x / size.y, *plot.height * kMost, 1.});
  if (height <= *plot.height) return;
  // The middle stays where it was unless the plot would then leave the chart: a top of 0.4 moves
  // to 0.295.
  plot.top = std::clamp(*plot.top + (*plot.height - height) / 2, 0., 1 - height);
  plot.height = height;
}

void ReadPlot(const Node& area, const ChartLook& look, Layout::Vec size, Layout::Chart& into) {
  ChartModel& chart = into.model;
  chart.plot = ReadPlace(&area, true);
  const Node* layout = Descend(&area, c::el::layout, c::el::manualLayout);
  // Unless the file says "inner", the place of the plot includes the labels of its axes.
  chart.plot_has_labels = ReadValue(layout, c::el::layoutTarget, c::LayoutTarget::val) != tok::inner;
  if (area.Child(c::el::pie3DChart)) RaisePlot(size, chart.plot);
  const Node* own = area.Child(c::el::spPr);
  // The colour of the numbered style is offered only where the plot has no properties of its own.
  chart.plot_fill = look.GetFill(own, own ? 0 : look.GetNumberedStyle().GetPlotColor(look.GetColors()));
  chart.plot_line = look.GetLine(own, {});
  // Axes get a pass of their own, so the model holds them before SeriesReader starts, in whatever
  // order the file has them.
  for (XML::Walk walk(area); const Node* child = walk.Next();) {
    const XML::Name name = child->GetName();
    const bool is_axis = name == c::el::valAx || name == c::el::catAx || name == c::el::dateAx;
    if (is_axis && chart.axes.size() < kMostAxes) chart.axes.push_back(ReadAxis(*child, look, into));
  }
  SeriesReader series(look, size, chart);
  for (XML::Walk walk(area); const Node* child = walk.Next();) series.Read(*child);
  const Node* table = area.Child(c::el::dTable);
  if (!table) return;
  chart.table = Layout::ChartDataTable{IsOn(table, c::el::showHorzBorder),
                                       IsOn(table, c::el::showVertBorder),
                                       IsOn(table, c::el::showOutline),
                                       IsOn(table, c::el::showKeys),
                                       look.GetFrameLine(table->Child(c::el::spPr), {0xFF000000, 20}),
                                       look.GetStyle(table)};
}

void ReadChartTitle(const Node& content, const ChartLook& look, Layout::Chart& into) {
  if (IsOn(&content, c::el::autoTitleDeleted)) return;
  const bool is_alone = into.model.series.size() == 1;
  // A name that equals the usual one of the first series doesn't count as a name.
  const bool has_name = is_alone && into.model.series.front().name != GetUsualName(0);
  const std::string usual = is_alone ? into.model.series.front().name : "Chart Title";
  const FlowDmlRunProperties text = look.GetTitleText(true);
  if (const Node* title = content.Child(c::el::title))
    into.model.title = ReadTitle(*title, text, usual, look, into);
  else if (is_alone && has_name && content.Child(c::el::autoTitleDeleted))
    into.model.title = AddTitle(usual, text, look, into);
}

// Series that stand behind each other have their names at an axis of their own, which flat charts lack.
bool NamesSeriesInDepth(const Node& area) {
  const Node* axis = area.Child(c::el::serAx);
  // Label positions have to be stated; an axis that is silent about them names nothing.
  return axis && !IsOn(axis, c::el::delete_) && axis->Child(c::el::tickLblPos) &&
         ReadValue(axis, c::el::tickLblPos, c::TickLblPos::val) != tok::none;
}

Layout::ChartLegend ReadLegend(const Node& node, const ChartLook& look) {
  using Side = Layout::ChartLegend::Side;
  constexpr TokenRow<Side> kSides[] = {
      {tok::l, Side::left}, {tok::t, Side::top}, {tok::b, Side::bottom}, {tok::tr, Side::corner}};
  Layout::ChartLegend legend;
  // Sides that aren't in the table, and a missing one, mean the right.
  legend.side = Map(kSides, ReadValue(&node, c::el::legendPos, c::LegendPos::val), Side::right);
  legend.place = ReadPlace(&node);
  legend.lies_above = IsOn(&node, c::el::overlay);
  for (const Node* entry = node.First(); entry; entry = entry->Next())
    if (entry->GetName() == c::el::legendEntry && IsOn(entry, c::el::delete_))
      legend.hidden.push_back(ReadValue(entry, c::el::idx, c::UnsignedInt::val).value_or(0));
  // Files may list the entries in any order, but the model gets them ascending.
  std::ranges::sort(legend.hidden);
  legend.style = look.GetStyle(&node);
  const Node* own = node.Child(c::el::spPr);
  legend.fill = look.GetFill(own, 0);
  legend.line = look.GetFrameLine(own, {});
  return legend;
}

}  // namespace

void FillChart(const Node& space, const opc::Part& part, const iDrawingHost& host, Layout::Vec size,
               Layout::Chart& into) {
  constexpr TokenRow<Layout::ChartBlanks> kBlanks[] = {{tok::span, Layout::ChartBlanks::spanned},
                                                       {tok::zero, Layout::ChartBlanks::zero}};
  const ChartLook look(space, part, host);
  ChartModel& chart = into.model;
  chart.style = look.MakeStyle(look.GetText());
  chart.counts_from_1904 = IsOn(&space, c::el::date1904);
  const Node* own = space.Child(c::el::spPr);
  const bool is_clear = host.ShowsThroughCharts(), is_white = look.GetNumberedStyle().IsWhite();
  const uint32_t ground = own ? 0 : look.GetNumberedStyle().GetAreaColor(look.GetColors());
  // What the chart states itself comes first, then the area colour of its style. Only if both are
  // lacking does the host decide between clear and white.
  chart.fill = look.GetFill(own, ground ? ground : is_clear ? 0 : kWhite);
  // The gray frame is for white styles on hosts that don't show through charts; elsewhere the
  // fallback is an empty line.
  chart.line = look.GetLine(own, is_clear || !is_white ? Layout::ChartLine() : Layout::ChartLine{kLightGray, 30});
  const Node* content = space.Child(c::el::chart);
  const Node* area = Descend(content, c::el::plotArea);
  QOX_REQUIRE(area, "the chart shows nothing");
  ReadPlot(*area, look, size, into);
  // Title and legend are left out too, so the title code can rely on at least one series.
  if (chart.series.empty()) return;  // its frame is all that shows
  chart.blanks = Map(kBlanks, ReadValue(content, c::el::dispBlanksAs, c::DispBlanksAs::val), Layout::ChartBlanks::gap);
  ReadChartTitle(*content, look, into);
  if (const Node* legend = content->Child(c::el::legend))
    chart.legend = ReadLegend(*legend, look);
  else if (NamesSeriesInDepth(*area))
    chart.legend = Layout::ChartLegend();
}

}  // namespace qox::OOXML
