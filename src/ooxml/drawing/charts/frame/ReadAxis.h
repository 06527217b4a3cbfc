// An axis of a chart: c:valAx, c:catAx or c:dateAx.
#pragma once

#include "layout/elements/charts/Chart.h"
#include "ooxml/drawing/charts/look/ChartLook.h"

namespace qox::OOXML {

Layout::ChartAxis ReadAxis(const XML::Node& node, const ChartLook& look, Layout::Chart& into);

}  // namespace qox::OOXML
