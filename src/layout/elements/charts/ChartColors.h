// The colours of slices and of other points that state none.
#pragma once

#include "layout/elements/charts/ChartModel.h"

namespace qox::Layout {

// The list of the chart comes first darkened, then as it is, then ever paler.
uint32_t GetPointColor(const ChartModel& chart, uint32_t point);

}  // namespace qox::Layout
