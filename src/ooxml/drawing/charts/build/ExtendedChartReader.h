// Reads the charts that newer programs have beside those of c:chartSpace: sunbursts and histograms.
#pragma once

#include "layout/elements/charts/Chart.h"
#include "ooxml/drawing/objects/iDrawingHost.h"

namespace qox::OOXML {

// Charts of other kinds are an error.
void FillExtendedChart(const XML::Node& chart_space, const opc::Part& part, const iDrawingHost& host,
                       Layout::Chart& into);

}  // namespace qox::OOXML
