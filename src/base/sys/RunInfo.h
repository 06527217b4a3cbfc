// What a long conversion and its caller tell each other: stop, how far it is, what went wrong without ending it.
#pragma once

#include <atomic>
#include <source_location>
#include <string>
#include <vector>

#include "base/core/StringRef.h"
#include "base/sys/SectionTimer.h"

namespace qox {

struct Cancelled {};  // no std::exception, so that only the conversion itself catches it

struct RunInfo {
  std::atomic<bool> cancelled = false;  // this and the next are all that another thread may touch
  std::atomic<double> progress = 0;     // up to 1
  std::vector<std::string> warnings;
  std::vector<std::source_location> warning_sources;  // the lines of code that gave them
  SectionTimer timer;

  // Raises Cancelled once the caller wants no more.
  void Check() const {
    if (cancelled.load(std::memory_order_relaxed)) throw Cancelled();
  }
  void Warn(StringRef text, std::source_location source = std::source_location::current());
};

}  // namespace qox
