// The outline that text flows around, where it comes closer to a drawing than to a box.
#pragma once

#include <vector>

#include "base/values/Point.h"
#include "layout/values/Units.h"

namespace qox::OOXML {

// Files count 21,600 across a drawing and down it. The corners turn with it about its middle. Lengths are in points.
std::vector<Layout::Vec> TurnWrapOutline(const std::vector<Point>& corners, Point size, double degrees, Point middle);

}  // namespace qox::OOXML
