/*
 * Describes the platform that the code was compiled for, as a constant chosen by the preprocessor,
 * and turns its architecture code into a name.
 */
#include "base/core/PlatformInfo.h"

namespace qox {

const PlatformInfo& PlatformInfo::Get() noexcept {
#if defined(__x86_64__)
  static constexpr PlatformInfo info{1, 2};
#elif defined(__aarch64__)
  static constexpr PlatformInfo info{0, 4};
#else
  // On other targets both fields are 0, so ArchitectureName falls to its default case.
  static constexpr PlatformInfo info{0, 0};
#endif
  return info;
}

const char* PlatformInfo::ArchitectureName() const noexcept {
  switch (m_architecture) {
    case 1:
      return "x86";
    case 2:
      return "AMD64";
    case 4:
      return "Arm";
    case 8:
      return "Emscripten";
    default:
      return "unknown Arch";
  }
}

}  // namespace qox
