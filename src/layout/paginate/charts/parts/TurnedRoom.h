// The upright room that something turned takes.
#pragma once

#include "base/values/Matrix2D.h"
#include "layout/values/Units.h"

namespace qox::Layout {

// Degrees are clockwise.
Vec GetTurnedSize(Vec size, double degrees);
// Leads from what lies flat at the pen to the room with this corner.
Matrix2D TurnIntoRoom(Vec size, double degrees, Vec corner);

}  // namespace qox::Layout
