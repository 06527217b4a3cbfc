// Reads flat charts of office files, and others as if they were flat.
#pragma once

#include "layout/elements/charts/Chart.h"
#include "ooxml/drawing/objects/iDrawingHost.h"

namespace qox::OOXML {

// `size` is that which the chart will have. One without data is an empty frame.
void FillChart(const XML::Node& chart_space, const opc::Part& part, const iDrawingHost& host, Layout::Vec size,
               Layout::Chart& into);

}  // namespace qox::OOXML
