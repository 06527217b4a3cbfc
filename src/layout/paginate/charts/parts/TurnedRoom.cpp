/*
 * Works out the upright rectangle around something turned and the matrix that moves it there, both
 * from the same size and angle.
 */
#include "layout/paginate/charts/parts/TurnedRoom.h"

#include <cmath>
#include <numbers>

namespace qox::Layout {

Vec GetTurnedSize(Vec size, double degrees) {
  if (degrees == 0) return size;
  const double angle = degrees * std::numbers::pi / 180, across = std::abs(std::cos(angle)),
               down = std::abs(std::sin(angle));
  // At 90 degrees 400 by 100 becomes 100 by 400.
  return {static_cast<Unit>(std::lround(size.x * across + size.y * down)),
          static_cast<Unit>(std::lround(size.x * down + size.y * across))};
}

// The middle of the one is that of the other.
Matrix2D TurnIntoRoom(Vec size, double degrees, Vec corner) {
  const Vec room = GetTurnedSize(size, degrees);
  const double angle = degrees * std::numbers::pi / 180, cosine = std::cos(angle), sine = std::sin(angle);
  const double x = size.x / 2.0, y = size.y / 2.0;
  // The last two values take the turned middle from that of the room. In the same example, with
  // the corner at 0, the flat origin lands at (100, 0).
  return {cosine,
          sine,
          -sine,
          cosine,
          corner.x + room.x / 2.0 - cosine * x + sine * y,
          corner.y + room.y / 2.0 - sine * x - cosine * y};
}

}  // namespace qox::Layout
