// The colours of series that state none. The style of a chart is a number: eight in a row differ in their colours.
#pragma once

#include "ooxml/drawing/paint/FlowSolidFill.h"

namespace qox::OOXML {

constexpr uint32_t kUsualChartStyle = 2;

// Of one of `count` series, by its number
uint32_t GetSeriesColor(uint32_t chart_style, uint32_t number, uint32_t count, const ColorContext& colors);

}  // namespace qox::OOXML
