// This process, its threads, and the other processes of the machine.
#pragma once

#include <cstdint>
#include <string>

namespace qox::os {

uint32_t ProcessId() noexcept;
bool IsProcessAlive(uint32_t id) noexcept;

// Names the calling thread for debuggers and tools. The kernel shows the first 15 bytes, ThreadName gives them all.
void SetThreadName(const char* name);
const std::string& ThreadName() noexcept;

}  // namespace qox::os
