/*
 * Makes the record once, on the first call, even when threads race for it; later calls share it.
 */
#include "base/sys/ProcessInfo.h"

#include <ctime>

namespace qox {

const ProcessInfo& ProcessInfo::Get() {
  static const ProcessInfo info = [] {
    const auto now = static_cast<uint64_t>(std::time(nullptr));
    const uint32_t id = os::ProcessId();
    return ProcessInfo{now, std::to_string(id) + "-" + std::to_string(now), id};
  }();
  return info;
}

}  // namespace qox
