// What programs/starter.cpp tells the library (ChildProcess.cpp) of the program that it runs for it.
#pragma once

#include <cstdint>

namespace qox::os {

struct StarterWord {
  enum Kind : int32_t { kFailed, kEnded };
  Kind kind;
  int32_t value;  // the error, or the exit code
};

}  // namespace qox::os
