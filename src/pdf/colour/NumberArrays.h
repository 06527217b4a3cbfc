// Numbers as functions, colour spaces and shadings read them.
#pragma once

#include <cstdint>
#include <vector>

#include "sdf/objects/Objects.h"

namespace qox::PDF {

inline std::vector<double> ReadNumbers(const SDF::Obj& array) {
  std::vector<double> numbers(array.Size());
  for (size_t i = 0; i < numbers.size(); ++i) numbers[i] = array.GetAt(i)->GetNumber();
  return numbers;
}

// Cut toward zero; INT32_MIN for what has no 32 bits.
inline int32_t ToInt32(double x) noexcept {
  return x > -2147483649.0 && x < 2147483648.0 ? static_cast<int32_t>(x) : INT32_MIN;
}

}  // namespace qox::PDF
