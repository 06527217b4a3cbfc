// Rectangles, and the tolerance and rounding that geometry code shares.
#pragma once

#include <cstdint>

#include "base/values/Matrix2D.h"

namespace qox {

bool AlmostEqual(double x, double y) noexcept;  // within one step of the larger one's exponent
bool DefinitelyLessThan(double x, double y) noexcept;
double Round(double x) noexcept;  // half away from zero
int64_t RoundHalfUp(double x) noexcept;
int64_t FloorMagnitude(double x) noexcept;  // toward zero
int64_t CeilMagnitude(double x) noexcept;   // away from zero
double Sign(double x) noexcept;
int32_t NearestInt32(double x) noexcept;  // ties to even; beyond 32 bits only the low ones stay

inline namespace Geometry {

struct DeviceRect {
  int32_t x, y, width, height;
  friend bool operator==(const DeviceRect&, const DeviceRect&) = default;
};
struct IntRect {
  int64_t x, y, width, height;
  friend bool operator==(const IntRect&, const IntRect&) = default;
};

// The corners need not be ordered.
class Rect {
public:
  double x1 = 0, y1 = 0, x2 = 0, y2 = 0;

  constexpr Rect() noexcept = default;
  constexpr Rect(double x1, double y1, double x2, double y2) noexcept : x1(x1), y1(y1), x2(x2), y2(y2) {}

  bool Contains(double x, double y) const noexcept;
  bool ContainsRect(const Rect& r) const noexcept;
  bool IntersectRect(const Rect& r1, const Rect& r2) noexcept;  // false, and all zeros, when they share no area
  void AddPoint(double x, double y) noexcept;
  void Inflate(double dx, double dy) noexcept;
  void Normalize() noexcept;
  void SnapToIntegers() noexcept;
  Rect Transform(const Matrix2D& matrix) const noexcept;
  bool Equals(const Rect& r) const noexcept;

  DeviceRect ToDeviceRect() const noexcept;
  DeviceRect ToDeviceRectSnapped() const noexcept;
  IntRect ToIntRect() const noexcept;
  IntRect ToIntRectSnapped() const noexcept;
};

}  // namespace Geometry
}  // namespace qox
