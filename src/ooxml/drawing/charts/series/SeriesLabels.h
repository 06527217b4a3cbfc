// The labels, trendlines and error bars of a series.
#pragma once

#include "ooxml/drawing/charts/look/ChartLook.h"

namespace qox::OOXML {

// c:dLbls, or c:dLbl of one point, which begins with what holds for its series. `size` is that of the chart.
Layout::ChartLabels ReadLabels(const XML::Node& labels, Layout::ChartLabels base, const ChartLook& look,
                               Layout::Vec size);

Layout::ChartLabels::Place GetLabelPlace(std::optional<XML::Token> place);

Layout::ChartPlace ReadPlace(const XML::Node* parent, bool is_plot = false);  // c:layout among its children

Layout::ChartTrendline ReadTrendline(const XML::Node& node, const Layout::ChartSeries& series, const ChartLook& look,
                                     Layout::Vec size);
Layout::ChartErrorBars ReadErrorBars(const XML::Node& node, const ChartLook& look);

// The letters of a text body, each paragraph in a line. None, if it has no runs.
std::optional<std::string> ReadLetters(const XML::Node& body);

}  // namespace qox::OOXML
