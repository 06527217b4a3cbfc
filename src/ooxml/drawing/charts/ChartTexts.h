// What is written at the values and the axes of charts.
#pragma once

#include "ooxml/drawing/charts/ChartData.h"

namespace qox::OOXML {

// Writes the value in a number format, which may be one of dates. Without a format, it is only as long as needed.
std::string ShowNumber(double value, StringRef format);

// The parts of a label are those that its series asks for; a share of 0 has no meaning.
std::string MakeLabel(const ChartSeries& series, size_t point, double share);

std::vector<std::string> NameCategories(const ChartGroup& group);  // numbers, where the file has no names

}  // namespace qox::OOXML
