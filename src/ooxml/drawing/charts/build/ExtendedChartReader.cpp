/*
 * Turns a chart space of the cx kind into the chart model that layout draws. The looks come first,
 * because the frame, plot, title and legend all take their fills, lines and text from them. Axes
 * and series are then gathered into the model, and only after both lists are filled can axes be
 * paired through the ids that the series hold. A chart without a plot area or without any series
 * read ends in an exception, by which time parts of `into` have already been changed.
 */
#include "ooxml/drawing/charts/build/ExtendedChartReader.h"

#include "base/core/Exception.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "io/schema/office/cs.h"
#include "io/schema/office/cx.h"
#include "ooxml/drawing/charts/frame/ChartTitles.h"
#include "ooxml/drawing/charts/frame/ExtendedAxis.h"
#include "ooxml/drawing/charts/series/ExtendedSeries.h"
#include "ooxml/values/Record.h"

namespace qox::OOXML {

namespace {

namespace cs = XML::cs;
namespace cx = XML::cx;
namespace tok = XML::tok;
using XML::Node;

constexpr size_t kMostAxes = 100, kMostSeries = 255;
constexpr uint32_t kLightGray = 0xFFD9D9D9, kWhite = 0xFFFFFFFF;
constexpr double kHole = 25;  // of sunbursts

Layout::ChartLegend ReadLegend(const Node& node, const ExtendedLook& look) {
  using Side = Layout::ChartLegend::Side;
  constexpr TokenRow<Side> kSides[] = {{tok::l, Side::left}, {tok::t, Side::top}, {tok::b, Side::bottom}};
  Layout::ChartLegend legend;
  // A position that is missing or not in the table falls to the right.
  legend.side = Map(kSides, node.Get(cx::Legend::pos), Side::right);
  legend.lies_above = node.Get(cx::Legend::overlay).value_or(false);
  legend.style = look.GetStyle(&node, cs::el::legend);
  legend.fill = look.GetFill(&node, cs::el::legend, 0);
  legend.line = look.GetLine(&node, cs::el::legend, {});
  return legend;
}

// The two axes of columns meet at their least ends.
void JoinAxes(Layout::ChartModel& chart) {
  // Axes don't name each other here, so the pair is taken from the series: if one has names on
  // axis 1 and values on axis 2, axis 1 gets partner 2 and axis 2 gets partner 1. Where several
  // series share an axis, the last one decides. An axis that no series uses keeps the partner it
  // had.
  for (Layout::ChartAxis& axis : chart.axes) {
    axis.crossing = Layout::ChartAxis::Crossing::at_least;
    for (const Layout::ChartSeries& series : chart.series)
      if (axis.id == series.names_axis)
        axis.partner = series.values_axis;
      else if (axis.id == series.values_axis)
        axis.partner = series.names_axis;
  }
}

void ReadPlot(const Node& area, const Node* data, const ExtendedLook& look, Layout::Chart& into) {
  Layout::ChartModel& chart = into.model;
  // The limit counts axes that were taken, not children, so others in between don't use it up.
  // What lies beyond it is dropped without an error.
  for (const Node* child = area.First(); child && chart.axes.size() < kMostAxes; child = child->Next())
    if (child->GetName() == cx::el::axis)
      if (auto axis = ReadExtendedAxis(*child, look, into)) chart.axes.push_back(std::move(*axis));
  const Node* region = area.Child(cx::el::plotAreaRegion);
  // Hidden series are passed over. If all are hidden, or there is no region, the list stays empty
  // and FillExtendedChart throws.
  for (const Node* child = region ? region->First() : nullptr; child && chart.series.size() < kMostSeries;
       child = child->Next())
    if (child->GetName() == cx::el::series && !child->Get(cx::Series::hidden).value_or(false))
      ReadExtendedSeries(*child, data, look, chart);
  const Node* surface = Descend(region, cx::el::plotSurface);
  chart.plot_fill = look.GetFill(surface, cs::el::plotArea, 0);
  chart.plot_line = look.GetLine(surface, cs::el::plotArea, {});
  JoinAxes(chart);
}

}  // namespace

void FillExtendedChart(const Node& space, const opc::Part& part, const iDrawingHost& host, Layout::Chart& into) {
  constexpr XML::Token kAccents[] = {tok::accent1, tok::accent2, tok::accent3,
                                     tok::accent4, tok::accent5, tok::accent6};
  const ChartLook base(space, part, host);
  const ExtendedLook look(space, base);
  Layout::ChartModel& chart = into.model;
  chart.style = base.MakeStyle(base.GetText());
  chart.fill = look.GetFill(&space, cs::el::chartArea, kWhite);
  chart.line = look.GetLine(&space, cs::el::chartArea, {kLightGray, 30});
  chart.hole = kHole;
  // The order of the accents is the order of the model's colours. They are resolved with the host
  // of the look, not with the `host` that was passed in.
  for (const XML::Token accent : kAccents)
    chart.colors.push_back(Resolve({.scheme = accent, .transforms = {}}, base.GetHost().GetColors()));
  const Node *content = space.Child(cx::el::chart), *area = Descend(content, cx::el::plotArea);
  QOX_REQUIRE(area, "the chart shows nothing");
  ReadPlot(*area, space.Child(cx::el::chartData), look, into);
  QOX_REQUIRE(!chart.series.empty(), "the chart shows nothing");
  // `content` can't be null here, since the plot area was found beneath it.
  if (const Node* title = content->Child(cx::el::title))
    chart.title = ReadExtendedTitle(*title, look.GetText(title, cs::el::title), "Chart Title", base, into);
  if (const Node* legend = content->Child(cx::el::legend)) chart.legend = ReadLegend(*legend, look);
}

}  // namespace qox::OOXML
