// What this build runs on.
#pragma once

#include <cstdint>

namespace qox {

struct PlatformInfo {
  uint32_t m_vector_unit;   // 1: the vectorised code paths may be used
  uint32_t m_architecture;  // 1 x86, 2 AMD64, 4 Arm, 8 Emscripten, 0 unknown

  static const PlatformInfo& Get() noexcept;
  const char* ArchitectureName() const noexcept;
};

inline constexpr char kPlatformName[] = "Linux";
inline constexpr char kVersionString[] = "11.13.0-65ve37570r";

}  // namespace qox
