// Programs that do one job each for the library. Ours lie in the folder lumosa/ beside it; others where the application
// says with QOX_LumosaAddResourceSearchPath.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "base/core/StringRef.h"
#include "os/ChildProcess.h"

namespace qox::PDF {

// The path of a program, absolute; empty when it is missing. It may also lie in a folder of that name, and either in
// one named after the platform.
std::string FindAddOn(StringRef file, StringRef folder = {});

struct AddOnResult {
  int exit_code = 0;
  std::string output;  // all that it wrote; only its errors, if the order takes the rest. More than 16 MB are an error
};

// As os::RunChild, but failures are exceptions of the library: "Error creating child process: ..." when it can't be
// started.
AddOnResult RunAddOn(os::ChildOrder order);

}  // namespace qox::PDF
