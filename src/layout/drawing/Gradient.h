// Colours that change smoothly over an area. Places are seen from where the shape is drawn.
#pragma once

#include <vector>

#include "layout/values/Units.h"

namespace qox::Layout {

struct Gradient {
  enum class Type : uint8_t { linear, radial };
  struct Stop {
    double place = 0;  // from 0 to 1, in ascending order
    uint32_t color = 0;
  };

  Type type = Type::linear;
  Vec start;      // or the centre
  Vec direction;  // from there to the end; of a radial one: the inner and the outer radius
  std::vector<Stop> stops;

  // A gradient that reaches over the whole area. Angles are degrees, clockwise from the right.
  static Gradient CreateGradientFromBox(double angle, Area area, Type type, std::vector<Stop> stops);
};

}  // namespace qox::Layout
