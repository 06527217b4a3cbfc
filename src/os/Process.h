// This process, its threads, and the other processes of the machine.
#pragma once

#include <signal.h>

#include <cstdint>
#include <string>

namespace qox::os {

uint32_t ProcessId() noexcept;
bool IsProcessAlive(uint32_t id) noexcept;

// Names the calling thread for debuggers and tools. The kernel shows the first 15 bytes, ThreadName gives them all.
void SetThreadName(const char* name);
const std::string& ThreadName() noexcept;

// While it lives, a pipe whose reader has gone is an error for the thread that writes, and doesn't end the process.
class BrokenPipesAreErrors {
public:
  BrokenPipesAreErrors() noexcept;
  BrokenPipesAreErrors(const BrokenPipesAreErrors&) = delete;
  ~BrokenPipesAreErrors();

private:
  sigset_t m_pipe, m_before;
  bool m_was_pending;
};

}  // namespace qox::os
