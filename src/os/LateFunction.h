// A function of a library that is loaded when it is first called. LateCalls.S makes them.
#pragma once

#include <atomic>

namespace qox::os {

struct LateFunction {
  std::atomic<void*> address;  // where calls go
  const char* name;
  const char* library;
};

}  // namespace qox::os

// Lets later calls go to the function itself, and returns its address. Raises std::runtime_error where the library or
// the function is missing. Several threads may do so at the same time: they all find the same.
extern "C" void* LoadLateFunction(qox::os::LateFunction& function);
