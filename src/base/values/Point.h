/*
 * Gives the geometry code one value type for points and directions, with the vector arithmetic
 * that its tests are built from.
 */
#pragma once

#include <cmath>

namespace qox::inline Geometry {

// A point or a direction in the plane.
struct Point {
  double x = 0;
  double y = 0;

  friend constexpr bool operator==(const Point&, const Point&) noexcept = default;
  friend constexpr Point operator+(Point a, Point b) noexcept { return {a.x + b.x, a.y + b.y}; }
  friend constexpr Point operator-(Point a, Point b) noexcept { return {a.x - b.x, a.y - b.y}; }
  friend constexpr Point operator*(Point a, double factor) noexcept { return {a.x * factor, a.y * factor}; }
};

constexpr double Dot(Point a, Point b) noexcept { return a.x * b.x + a.y * b.y; }
// Twice the signed area of the triangle 0, a, b: zero when the directions are parallel, and of
// opposite sign when they are exchanged.
constexpr double Cross(Point a, Point b) noexcept { return a.x * b.y - a.y * b.x; }
inline double Length(Point a) noexcept { return std::sqrt(Dot(a, a)); }

}  // namespace qox::inline Geometry
