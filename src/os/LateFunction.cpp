/*
 * Looks up a function by its names at run time, and stores the address only when it is found.
 */
#include "os/LateFunction.h"

#include <dlfcn.h>

#include <stdexcept>

void* LoadLateFunction(qox::os::LateFunction& function) {
  void* const library = dlopen(function.library, RTLD_LAZY);  // and never closed
  void* const address = library ? dlsym(library, function.name) : nullptr;
  if (!address) throw std::runtime_error(dlerror());
  function.address = address;
  return address;
}
