// Values that stand on each other.
#pragma once

#include "ooxml/drawing/charts/ChartData.h"

namespace qox::OOXML {

// Where a value begins and ends once it stands on those below it.
struct Span {
  double from, to;
};
using Spans = std::vector<std::vector<std::optional<Span>>>;  // of each series, of each point

Spans Stack(const ChartGroup& group);

}  // namespace qox::OOXML
