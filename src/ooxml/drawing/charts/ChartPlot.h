// The middle of a chart: its data, and the axes around them.
#pragma once

#include "ooxml/drawing/charts/ChartCanvas.h"

namespace qox::OOXML {

// `room` is what title and legend have left. A place that the file states counts from the whole chart.
void DrawPlot(const ChartData& chart, const ChartCanvas::Room& whole, const ChartCanvas::Room& room,
              ChartCanvas& canvas);

}  // namespace qox::OOXML
