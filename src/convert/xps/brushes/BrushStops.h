// The colours of a gradient as a function of the place, from 0 to 1:
//
//   stops        0    0.25   0.75   1
//   functions      0  |   1   |  2         one for each space between two stops
#pragma once

#include <array>

#include "convert/xps/paths/XpsRun.h"

namespace qox::XPS {

struct BrushStop {
  double place;
  std::array<double, 3> color;
  double opacity;
};

// In order, from 0 to 1, with at most two in one place. An error when there are none.
std::vector<BrushStop> ReadStops(const XML::Node& brush, StringRef part, XpsRun& run);

enum class GradientValue : uint8_t { color, opacity };
SDF::Obj& MakeStopFunction(SDF::Document& doc, std::vector<BrushStop> stops, GradientValue value, bool backwards);

}  // namespace qox::XPS
