// The 32-bit hash of texts, taken piece by piece. The same bytes hash alike whatever the pieces were.
#pragma once

#include "base/core/StringRef.h"

namespace qox {

class StringHasher {
public:
  void Add(StringRef text) noexcept;
  uint32_t Hash() const noexcept;  // 0 when nothing was added

private:
  alignas(8) unsigned char m_state[48];
  bool m_started = false;
};

}  // namespace qox
