// The hash codes of values that consist of numbers: two digits of 4 bits for each of the first four, one for the whole
// part and one for the hundredths. Java's class NumberHash makes the same.
#pragma once

#include <jni.h>

#include <cmath>

namespace qox::java {

inline jint NumberHash(double a, double b, double c, double d) {
  uint32_t hash = 0;
  uint32_t shift = 0;
  for (const double number : {a, 100 * a, b, 100 * b, c, 100 * c, d, 100 * d}) {
    const bool fits = std::abs(number) < 0x1p31;  // false for what is not a number
    hash |= (static_cast<uint32_t>(fits ? static_cast<int32_t>(number) : 0) & 15) << shift;
    shift += 4;
  }
  return static_cast<jint>(hash);
}

}  // namespace qox::java
