// Rounding as pixels and covers need it: results of doubles stay within 32 bits, and what is no number becomes 0.
#pragma once

#include <bit>
#include <cmath>
#include <cstdint>

namespace qox {

// x / 255, rounded, for a product of two bytes
constexpr uint32_t Div255(uint32_t x) noexcept {
  x += 128;
  return (x + (x >> 8)) >> 8;
}

// Cuts off what follows the point.
constexpr int32_t ToInt32Saturated(double x) noexcept {
  if (x != x) return 0;
  return x >= 2147483647. ? INT32_MAX : x <= -2147483648. ? INT32_MIN : static_cast<int32_t>(x);
}

// Halves go to the even neighbour.
constexpr int32_t RoundEven(double x) noexcept {
  if (!(x > -2147483648. && x < 2147483647.)) return ToInt32Saturated(x);
  constexpr double kIntegersOnly = 6755399441055744.;  // 1.5 * 2^52: a sum with it has no bits left for a fraction
  return static_cast<int32_t>(std::bit_cast<int64_t>(x + kIntegersOnly));
}

// Halves go away from zero.
inline int32_t RoundHalfAway(double x) noexcept { return ToInt32Saturated(std::round(x)); }

}  // namespace qox
