/*
 * Computes where a gradient starts and how far it runs, so that it covers a given area at any
 * angle or from its middle.
 */
#include "layout/drawing/Gradient.h"

#include <numbers>

namespace qox::Layout {

Gradient Gradient::CreateGradientFromBox(double angle, Area area, Type type, std::vector<Stop> stops) {
  const auto round = [](double length) { return static_cast<Unit>(std::lround(length)); };
  const double width = area.width, height = area.height;
  Gradient gradient{.type = type, .start = {}, .direction = {}, .stops = std::move(stops)};
  if (type == Type::radial) {
    gradient.start = {area.x + area.width / 2, area.y + area.height / 2};
    // Half the diagonal reaches the corners; the angle plays no part.
    gradient.direction = {0, round(std::hypot(width, height) / 2)};
    return gradient;
  }
  const double radians = angle * std::numbers::pi / 180, s = std::sin(radians), c = std::cos(radians);
  // The longer of both diagonals as seen along the direction. At 0 degrees, 300 by 100 gives a
  // length of 300, starting halfway down the left edge.
  const double length = std::max(std::abs(s * height + c * width), std::abs(c * width - s * height));
  gradient.start = {area.x + round((width - length * c) / 2), area.y + round((height - length * s) / 2)};
  gradient.direction = {round(length * c), round(length * s)};
  return gradient;
}

}  // namespace qox::Layout
