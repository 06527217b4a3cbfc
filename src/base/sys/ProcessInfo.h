// Who this process is: what temporary and cache files carry in their names, so that a later process can tell whether
// their owner still lives. Also the names of threads.
#pragma once

#include <atomic>
#include <cstdint>
#include <string>
#include <utility>

#include "os/Process.h"

namespace qox {

using os::IsProcessAlive;
using os::SetThreadName;

struct ProcessInfo {
  uint64_t m_start_time;   // seconds since 1970, when the record was first asked for
  std::string m_identity;  // "4242-1700000000": process id and start time
  uint32_t m_process_id;

  static const ProcessInfo& Get();
};

// Gives back one count that its maker has taken.
class CounterGuard {
public:
  explicit CounterGuard(std::atomic<uint32_t>* counter) noexcept : m_counter(counter) {}
  CounterGuard(const CounterGuard&) = delete;
  CounterGuard& operator=(const CounterGuard&) = delete;
  ~CounterGuard() { Release(); }

  void Release() noexcept {
    if (std::atomic<uint32_t>* counter = std::exchange(m_counter, nullptr)) --*counter;
  }

private:
  std::atomic<uint32_t>* m_counter;
};

}  // namespace qox
