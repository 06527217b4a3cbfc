// The colours of axial and radial shadings for formats that know only stops with straight lines between them.
#pragma once

#include <optional>
#include <vector>

#include "pdf/colour/Shading.h"

namespace qox::PDF {

struct GradientStop {
  double place;  // from 0 to 1
  ColorPt rgb;
  bool shows = true;
};

// A circle, and the point within it from which the colours grow
struct GradientCircle {
  double x, y, r, focus_x, focus_y;
  double first;      // where the inner circle of the shading lies, from 0, the focus, to 1
  bool is_reversed;  // the shading starts at the outer circle
};

// Of a radial shading; none when neither of its circles lies within the other.
std::optional<GradientCircle> GetGradientCircle(const Shading& shading);

// As few as show the same, from `first` to 1: about a hundred at most. Beyond an end that isn't extended, nothing
// shows.
std::vector<GradientStop> GetGradientStops(const Shading& shading, double first = 0, bool is_reversed = false);

}  // namespace qox::PDF
