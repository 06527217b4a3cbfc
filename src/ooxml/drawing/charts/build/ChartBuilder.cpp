#include "ooxml/drawing/charts/build/ChartBuilder.h"

#include "base/core/Exception.h"
#include "io/schema/office/c.h"
#include "ooxml/drawing/charts/ChartShapes.h"
#include "ooxml/drawing/charts/build/ChartReader.h"

namespace qox::OOXML {

void BuildChart(opc::Part& part, const iDrawingHost& host, Layout::Canvas& into) {
  const XML::Node* space = part.Content().Root().Child(XML::c::el::chartSpace);
  QOX_REQUIRE(space, "charts of this kind aren't drawn");
  auto chart = std::make_unique<Layout::Chart>();
  FillChart(*space, part, host, into.size, *chart);
  auto& figure = into.Add<Layout::Figure>();
  figure.size = into.size;
  figure.Insert(std::move(chart));
  DrawChartShapes(*space, part, host, into);
}

}  // namespace qox::OOXML
