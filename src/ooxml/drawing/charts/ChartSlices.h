// Pies and rings.
#pragma once

#include "ooxml/drawing/charts/ChartCanvas.h"

namespace qox::OOXML {

// Rings of several series lie within each other, the first one innermost. A pie without a hole shows only the first.
void DrawSlices(const ChartGroup& group, const ChartCanvas::Room& room, ChartCanvas& canvas);

}  // namespace qox::OOXML
