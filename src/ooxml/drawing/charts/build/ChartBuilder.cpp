/*
 * Reads a chart part of either kind, plain or extended, into a model and puts that on the canvas
 * as a figure of the same size. The chart is filled before the canvas is touched, so a reader that
 * throws leaves nothing half done there. Shapes of users follow after the figure, for plain charts
 * only.
 */
#include "ooxml/drawing/charts/build/ChartBuilder.h"

#include "base/core/Exception.h"
#include "io/schema/office/c.h"
#include "io/schema/office/cx.h"
#include "ooxml/drawing/charts/ChartShapes.h"
#include "ooxml/drawing/charts/build/ChartReader.h"
#include "ooxml/drawing/charts/build/ExtendedChartReader.h"

namespace qox::OOXML {

void BuildChart(opc::Part& part, const iDrawingHost& host, Layout::Canvas& into) {
  const XML::Node& root = part.Content().Root();
  const XML::Node *space = root.Child(XML::c::el::chartSpace), *extended = root.Child(XML::cx::el::chartSpace);
  QOX_REQUIRE(space || extended, "charts of this kind aren't drawn");
  auto chart = std::make_unique<Layout::Chart>();
  space ? FillChart(*space, part, host, into.size, *chart) : FillExtendedChart(*extended, part, host, *chart);
  auto& figure = into.Add<Layout::Figure>();
  figure.size = into.size;
  figure.Insert(std::move(chart));
  if (space) DrawChartShapes(*space, part, host, into);
}

}  // namespace qox::OOXML
