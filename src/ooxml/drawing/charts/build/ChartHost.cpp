/*
 * Draws charts found in drawings and keeps a failure from ending the whole document. DrawChart
 * tries the related part first and falls back on the members of the object, if it has any.
 * DrawChartPart keeps a stack of open parts, by which it notices a chart that contains itself.
 */
#include "ooxml/drawing/charts/build/ChartHost.h"

#include <algorithm>

#include "ooxml/drawing/charts/build/ChartBuilder.h"
#include "ooxml/drawing/objects/CanvasBuilder.h"
#include "ooxml/values/Attempt.h"

namespace qox::OOXML {

void ChartHost::DrawChart(const DrawingObject& chart, Layout::Canvas& into) const {
  RunInfo unheard;  // nothing is left out where something else is shown
  RunInfo& info = chart.members.empty() ? m_info : unheard;
  if (Attempt(info, into, "A chart is left out", [&] { DrawChartPart(chart.part->Related(chart.chart), into); }))
    return;
  for (const DrawingObject& member : chart.members) DrawObject(member, {0, 0, into.size.x, into.size.y}, *this, into);
}

void ChartHost::DrawChartPart(opc::Part* chart, Layout::Canvas& into) const {
  QOX_REQUIRE(chart, "the chart isn't there");
  QOX_REQUIRE(std::ranges::find(m_open, chart) == m_open.end(), "it shows itself");
  m_open.push_back(chart);
  using Open = std::vector<const opc::Part*>;
  // Takes the part off the stack again even when BuildChart throws; the deleter frees nothing.
  const std::unique_ptr<Open, void (*)(Open*)> end(&m_open, [](Open* charts) { charts->pop_back(); });
  BuildChart(*chart, *this, into);
}

}  // namespace qox::OOXML
