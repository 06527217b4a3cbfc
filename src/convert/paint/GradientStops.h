// The colours of axial and radial shadings for formats that know only stops with straight lines between them.
#pragma once

#include <vector>

#include "pdf/colour/Shading.h"

namespace qox::PDF {

struct GradientStop {
  double place;  // from 0, the start of the shading, to 1
  ColorPt rgb;
};

// As few as show the same: at most a hundred, of which the first is at 0 and the last at 1.
std::vector<GradientStop> GetGradientStops(const Shading& shading);

}  // namespace qox::PDF
