// The series of extended charts: sunbursts, histograms, and columns that each show the sum of a category.
#pragma once

#include "ooxml/drawing/charts/look/ExtendedLook.h"

namespace qox::OOXML {

// Adds the series, and a hidden axis with its names where the chart has none. The others are there already. Kinds that
// nobody draws, and series without data, are an error.
void ReadExtendedSeries(const XML::Node& series, const XML::Node* chart_data, const ExtendedLook& look,
                        Layout::ChartModel& into);

}  // namespace qox::OOXML
