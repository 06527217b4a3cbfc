// What the label of a point says.
#pragma once

#include <string>

#include "layout/elements/charts/ChartModel.h"

namespace qox::Layout {

// The label of a point: its own, or that of its series; null where none is seen.
const ChartLabels* FindLabels(const ChartSeries& series, uint32_t point);

struct LabelPart {  // of a pie, from 0 to 100
  double exact = 0, rounded = 0;
};
std::string ComposeLabelText(const ChartLabels& labels, const ChartSeries& series, const std::string& category,
                             double value, LabelPart part = {});

}  // namespace qox::Layout
