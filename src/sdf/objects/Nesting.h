// Arrays and dictionaries may lie in each other as deep as a file can be read, and no deeper: what comes after them
// would be lost with the next save, and the stack of a thread has an end. Each function that calls itself for the
// members of a container makes one of these first.
#pragma once

#include <cstdint>

#include "base/core/Exception.h"
#include "sdf/objects/Obj.h"

namespace qox::SDF {

class Nesting {
public:
  static constexpr uint32_t kMostLevels = 999;

  explicit Nesting(const Obj& container) {
    if (s_levels == kMostLevels) Fail(container);
    ++s_levels;
  }
  Nesting(const Nesting&) = delete;
  ~Nesting() { --s_levels; }

private:
  [[noreturn, gnu::cold]] static void Fail(const Obj& container) {
    QOX_FAIL("Object %u has too many arrays and dictionaries inside each other",
             container.GetIndirect() ? container.GetObjNum() : 0);
  }

  static inline constinit thread_local uint32_t s_levels = 0;
};

}  // namespace qox::SDF
