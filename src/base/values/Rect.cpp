/*
 * Does the arithmetic of rectangles whose corners may come in any order, and turns them into
 * integer boxes. Methods that need ordered corners work on a Normalized copy, or call Normalize
 * and change the object. The four conversions share one path: each edge is rounded by its own rule
 * and brought into range by Clamp, then FromCorners derives width and height with Extent, so that
 * huge coordinates saturate instead of overflowing.
 */
#include "base/values/Rect.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

namespace qox {
namespace {

// One step of the larger magnitude's exponent: the distance below which two numbers count as equal.
double Tolerance(double x, double y) noexcept {
  // frexp gives a fraction from 0.5 to below 1, so 1.0 has exponent 1 and a tolerance of 2^-51,
  // twice the spacing of the doubles just above it.
  int exponent = 0;
  std::frexp(std::max(std::fabs(x), std::fabs(y)), &exponent);
  return std::ldexp(1.0, exponent - 52);
}

// Coordinates come from files: what no integer can hold becomes the nearest one that can.
template <class Int>
Int Clamp(double x) noexcept {
  // 2^31 or 2^63, exact as a double, while the largest int64_t itself is not. NaN fails both
  // comparisons and becomes 0; casting it or a value out of range would be undefined.
  constexpr double kEnd = -static_cast<double>(std::numeric_limits<Int>::min());
  if (x >= kEnd) return std::numeric_limits<Int>::max();
  if (x <= -kEnd) return std::numeric_limits<Int>::min();
  return std::isnan(x) ? 0 : static_cast<Int>(x);
}

template <class Int>
Int Extent(Int from, Int to) noexcept {
  Int extent;
  return __builtin_sub_overflow(to, from, &extent) ? std::numeric_limits<Int>::max() : extent;
}

int32_t NearestDevice(double x) noexcept { return Clamp<int32_t>(std::nearbyint(x)); }

// True within 1/512 of an integer: 2.001 gives 512 on both sides, 2.01 gives 515 against 512.
bool LiesOnInteger(double x) noexcept { return Round(256 * x) == 256 * Round(x); }

}  // namespace

bool AlmostEqual(double x, double y) noexcept {
  if (x == y) return true;
  const double difference = std::fabs(y - x);
  // Zero equals only zero, and a difference above the larger magnitude means opposite signs.
  if (x == 0 || y == 0 || difference > std::max(std::fabs(x), std::fabs(y))) return false;
  return difference < Tolerance(x, y);
}

bool DefinitelyLessThan(double x, double y) noexcept { return y - x > Tolerance(x, y); }
double Round(double x) noexcept { return Sign(x) * std::floor(std::fabs(x) + 0.5); }
// Ties go up, unlike in Round: -2.5 gives -2 here and -3 there.
int64_t RoundHalfUp(double x) noexcept { return Clamp<int64_t>(std::floor(x + 0.5)); }
int64_t FloorMagnitude(double x) noexcept { return Clamp<int64_t>(std::trunc(x)); }
int64_t CeilMagnitude(double x) noexcept { return Clamp<int64_t>(std::copysign(std::ceil(std::fabs(x)), x)); }
double Sign(double x) noexcept { return x == 0 ? 0 : x > 0 ? 1 : -1; }
int32_t NearestInt32(double x) noexcept { return static_cast<int32_t>(Clamp<int64_t>(std::nearbyint(x))); }

inline namespace Geometry {
namespace {

Rect Normalized(const Rect& r) noexcept {
  return {std::min(r.x1, r.x2), std::min(r.y1, r.y2), std::max(r.x1, r.x2), std::max(r.y1, r.y2)};
}

// Stretches the span from a to b, in whichever direction it runs.
void AddToSpan(double& a, double& b, double value) noexcept {
  double& low = a <= b ? a : b;
  double& high = a <= b ? b : a;
  if (value > high) {
    high = value;
  } else if (value < low) {
    low = value;
  }
}

template <class Result>
Result FromCorners(decltype(Result::x) left, decltype(Result::x) top, decltype(Result::x) right,
                   decltype(Result::x) bottom) noexcept {
  return {left, top, Extent(left, right), Extent(top, bottom)};
}

}  // namespace

bool Rect::Contains(double x, double y) const noexcept {
  const Rect n = Normalized(*this);
  return n.x1 <= x && x <= n.x2 && n.y1 <= y && y <= n.y2;
}

bool Rect::ContainsRect(const Rect& r) const noexcept { return Contains(r.x1, r.y1) && Contains(r.x2, r.y2); }

bool Rect::IntersectRect(const Rect& r1, const Rect& r2) noexcept {
  // Both inputs are copied before the members are written, so either may be this rectangle.
  const Rect a = Normalized(r1);
  const Rect b = Normalized(r2);
  x1 = std::max(a.x1, b.x1);
  y1 = std::max(a.y1, b.y1);
  x2 = std::min(a.x2, b.x2);
  y2 = std::min(a.y2, b.y2);
  if (x1 < x2 && y1 < y2) return true;
  x1 = y1 = x2 = y2 = 0;
  return false;
}

void Rect::AddPoint(double x, double y) noexcept {
  AddToSpan(x1, x2, x);
  AddToSpan(y1, y2, y);
}

void Rect::Inflate(double dx, double dy) noexcept {
  // Ordered first, so that a positive dx or dy moves the edges outward.
  Normalize();
  x1 -= dx;
  x2 += dx;
  y1 -= dy;
  y2 += dy;
}

void Rect::Normalize() noexcept {
  if (x1 > x2) std::swap(x1, x2);
  if (y1 > y2) std::swap(y1, y2);
}

void Rect::SnapToIntegers() noexcept {
  Normalize();
  x1 = std::trunc(x1);
  y1 = std::trunc(y1);
  x2 = std::copysign(std::ceil(std::fabs(x2)), x2);
  y2 = std::copysign(std::ceil(std::fabs(y2)), y2);
}

Rect Rect::Transform(const Matrix2D& matrix) const noexcept {
  if (matrix.IsIdentity()) return {x1, y1, x2, y2};
  double x[] = {x1, x1, x2, x2};
  double y[] = {y1, y2, y1, y2};
  for (int i = 0; i < 4; ++i) matrix.Mult(&x[i], &y[i]);
  // A rotation can make any corner the outermost, so all four count. This result has ordered
  // corners, while the shortcut for the identity keeps them as they were.
  const auto [left, right] = std::minmax({x[0], x[1], x[2], x[3]});
  const auto [bottom, top] = std::minmax({y[0], y[1], y[2], y[3]});
  return {left, bottom, right, top};
}

bool Rect::Equals(const Rect& r) const noexcept {
  const Rect a = Normalized(*this);
  const Rect b = Normalized(r);
  return AlmostEqual(a.x1, b.x1) && AlmostEqual(a.y1, b.y1) && AlmostEqual(a.x2, b.x2) && AlmostEqual(a.y2, b.y2);
}

DeviceRect Rect::ToDeviceRect() const noexcept {
  // Rounds to half steps and then cuts toward zero: 1.3 goes through 1.6 and 2 to 1, while 1.2
  // goes through 1.4, 1 and 0.5 to 0.
  const auto near_edge = [](double c) { return Clamp<int32_t>(std::nearbyint(2 * c - 1) / 2); };
  const Rect n = Normalized(*this);
  return FromCorners<DeviceRect>(near_edge(n.x1), near_edge(n.y1), NearestDevice(n.x2 + 0.5),
                                 NearestDevice(n.y2 + 0.5));
}

DeviceRect Rect::ToDeviceRectSnapped() const noexcept {
  // An edge almost on an integer stays there instead of taking in one more unit: a far edge of
  // 3.001 gives 3, where ToDeviceRect gives 4.
  const auto edge = [](double c, double margin) { return NearestDevice(LiesOnInteger(c) ? c : c + margin); };
  const Rect n = Normalized(*this);
  return FromCorners<DeviceRect>(edge(n.x1, -0.5), edge(n.y1, -0.5), edge(n.x2, 0.5), edge(n.y2, 0.5));
}

IntRect Rect::ToIntRect() const noexcept {
  const Rect n = Normalized(*this);
  return FromCorners<IntRect>(FloorMagnitude(n.x1), FloorMagnitude(n.y1), CeilMagnitude(n.x2), CeilMagnitude(n.y2));
}

IntRect Rect::ToIntRectSnapped() const noexcept {
  const auto edge = [](double c, int64_t (*round)(double) noexcept) {
    return LiesOnInteger(c) ? RoundHalfUp(c) : round(c);
  };
  const Rect n = Normalized(*this);
  return FromCorners<IntRect>(edge(n.x1, FloorMagnitude), edge(n.y1, FloorMagnitude), edge(n.x2, CeilMagnitude),
                              edge(n.y2, CeilMagnitude));
}

}  // namespace Geometry
}  // namespace qox
