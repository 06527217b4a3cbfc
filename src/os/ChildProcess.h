// Other programs, run without a shell. Whatever they start ends with the call, and with this process.
#pragma once

#include <atomic>
#include <chrono>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace qox::os {

struct ChildOrder {
  std::string program;                             // absolute
  std::vector<std::string> arguments{};            // without the program's name
  std::function<size_t(char*, size_t)> input{};    // fills the buffer, and says 0 at the end; none: the input is empty
  std::function<void(std::string_view)> output{};  // takes what it writes
  std::function<void(std::string_view)> errors{};  // takes what it writes as errors; none: that is part of the output
  std::vector<int> descriptors{};                  // become its 3, 4, ...; it gets no others
  // Files and folders that it may read, or write, too. Where one is named, it can open no others, as far as the kernel
  // can prevent it.
  std::vector<std::string> readable{}, writable{};
  std::chrono::milliseconds most = std::chrono::milliseconds::max();
  const std::atomic<bool>* cancel = nullptr;
};

// Returns the exit code, or 128 and the number of the signal that ended it. Raises std::system_error when the program
// can't be started, takes too long (std::errc::timed_out) or is cancelled (std::errc::operation_canceled).
int RunChild(const ChildOrder& order);

}  // namespace qox::os
