// Lengths, places and sides. Inside, all lengths are whole numbers of 1/40 point, and y grows downwards.
#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>

namespace qox::Layout {

using Unit = int32_t;
constexpr double kUnitsPerPoint = 40;

// Lengths of files and callers. They are rounded once, when they come in.
struct Points {
  double value = 0;
};

constexpr Unit kMostUnits = 1 << 27;  // sums of several lengths still fit

inline Unit ToUnits(Points points) {
  const double units = std::nearbyint(points.value * kUnitsPerPoint);
  return units == units ? static_cast<Unit>(std::clamp<double>(units, -kMostUnits, kMostUnits)) : 0;
}
constexpr double ToPoints(Unit units) { return units / kUnitsPerPoint; }

// A length that callers read back as they gave it. For layout it is a whole number of units.
class GivenLength {
public:
  constexpr GivenLength(Unit units = 0) : m_points{ToPoints(units)}, m_units(units) {}
  GivenLength(Points points) : m_points(points), m_units(ToUnits(points)) {}

  constexpr operator Unit() const { return m_units; }
  constexpr Points GetPoints() const { return m_points; }

private:
  Points m_points;
  Unit m_units;
};

enum class Direction : uint8_t { left, up, right, down };

template <class T>
struct Sides {
  std::array<T, 4> of{};

  constexpr T& operator[](Direction side) { return of[static_cast<size_t>(side)]; }
  constexpr const T& operator[](Direction side) const { return of[static_cast<size_t>(side)]; }
  friend bool operator==(const Sides&, const Sides&) = default;
};

struct Vec {
  Unit x = 0, y = 0;
  friend bool operator==(const Vec&, const Vec&) = default;
  friend constexpr Vec operator+(Vec a, Vec b) { return {a.x + b.x, a.y + b.y}; }
  friend constexpr Vec operator-(Vec a, Vec b) { return {a.x - b.x, a.y - b.y}; }
};

struct Area {
  Unit x = 0, y = 0, width = 0, height = 0;
  friend bool operator==(const Area&, const Area&) = default;
};

constexpr Area Grow(Area area, const Sides<Unit>& by) {
  const Unit left = by[Direction::left], up = by[Direction::up];
  return {area.x - left, area.y - up, area.width + left + by[Direction::right], area.height + up + by[Direction::down]};
}

}  // namespace qox::Layout
