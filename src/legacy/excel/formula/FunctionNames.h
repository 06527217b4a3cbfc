// The functions that formulas of old Excel files name by numbers.
#pragma once

#include "base/core/StringRef.h"

namespace qox::Legacy {

struct OldFunction {
  uint16_t number;
  const char* name;
  int8_t arguments;  // -1: any number
};

const OldFunction* FindFunction(uint16_t number);  // null: it exists on macro sheets only

constexpr uint16_t kNamedFunction = 255;  // whose name is the first argument

}  // namespace qox::Legacy
