// Places and widths within lines, where roundings of many letters would add up: whole numbers of 1/16 unit.
#pragma once

#include <compare>

#include "layout/values/Units.h"

namespace qox::Layout {

constexpr int32_t kFinePerUnit = 16;
constexpr Unit kWidestLine = 1 << 24;  // what is wider couldn't be counted like this

struct Fine {
  int32_t value = 0;

  constexpr Fine() = default;
  constexpr explicit Fine(int32_t sixteenths) : value(sixteenths) {}
  friend constexpr auto operator<=>(Fine, Fine) = default;

  constexpr Fine& operator+=(Fine more) { return *this = *this + more; }
  constexpr Fine& operator-=(Fine less) { return *this = *this - less; }
  friend constexpr Fine operator+(Fine a, Fine b) { return Fine(a.value + b.value); }
  friend constexpr Fine operator-(Fine a, Fine b) { return Fine(a.value - b.value); }
  friend constexpr Fine operator%(Fine a, Fine b) { return Fine(a.value % b.value); }
  friend constexpr Fine operator/(Fine a, int32_t parts) { return Fine(a.value / parts); }
};

constexpr Fine ToFine(Unit place) { return Fine(std::clamp(place, -kWidestLine, kWidestLine) * kFinePerUnit); }
constexpr Unit FromFine(Fine place) { return place.value / kFinePerUnit; }

}  // namespace qox::Layout
