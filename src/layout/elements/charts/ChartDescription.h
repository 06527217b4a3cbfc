// Charts told in JSON, as programs and language models write them:
//   {"chartType": "pie", "title": "Sales", "theme": "pastel",
//    "data": {"categories": {"data": ["North", "South"]},
//             "series": [{"name": {"data": ["2024"]}, "data": {"data": [3, 5]}, "showLabels": true}]}}
#pragma once

#include "base/values/JSONValue.h"
#include "layout/elements/charts/Chart.h"

namespace qox::Layout {

// Fills the series that the chart has, one entry each. A chart without a size gets one, and the usual look; else it
// keeps its own, but for what is told. Whatever makes no sense is passed over.
void FillChart(Chart& chart, Vec& size, const JSONValue& description);

}  // namespace qox::Layout
