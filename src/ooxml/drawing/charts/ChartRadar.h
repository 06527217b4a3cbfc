// Values on spokes around a middle, one for each category.
#pragma once

#include "ooxml/drawing/charts/ChartCanvas.h"

namespace qox::OOXML {

void DrawRadar(const ChartData& chart, const ChartGroup& group, const ChartCanvas::Room& room, ChartCanvas& canvas);

}  // namespace qox::OOXML
