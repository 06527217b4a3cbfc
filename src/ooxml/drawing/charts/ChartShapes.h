// What users have drawn on a chart.
#pragma once

#include "layout/elements/insets/Canvas.h"
#include "ooxml/drawing/objects/iDrawingHost.h"

namespace qox::OOXML {

// Adds the shapes of a chart to the canvas, which they are stretched with.
void DrawChartShapes(const XML::Node& chart_space, const opc::Part& chart, const iDrawingHost& host,
                     Layout::Canvas& into);

}  // namespace qox::OOXML
