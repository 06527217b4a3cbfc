// What the program between tells this library (ChildProcess.cpp, programs/starter.cpp).
#pragma once

#include <cstdint>

namespace qox::os {

struct StarterWord {
  enum Kind : int32_t { kFailed, kEnded };
  Kind kind;
  int32_t value;  // the error, or the exit code
};

}  // namespace qox::os
