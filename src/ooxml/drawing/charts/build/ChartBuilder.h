// Draws the charts of office files: bars, lines, areas, points and slices, with their axes, labels, title and legend.
#pragma once

#include "layout/elements/insets/Canvas.h"
#include "ooxml/drawing/objects/iDrawingHost.h"

namespace qox::OOXML {

// Fills the canvas with what the part of a chart says. Charts of other kinds are an error.
void BuildChart(opc::Part& chart, const iDrawingHost& host, Layout::Canvas& into);

}  // namespace qox::OOXML
