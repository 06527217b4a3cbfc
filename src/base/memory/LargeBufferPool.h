// Scratch blocks for one image at a time: taken one by one, given back together, and used again for the next image.
#pragma once

#include <span>
#include <vector>

#include "base/memory/LargeBuffer.h"

namespace qox {

class LargeBufferPool {
public:
  // Stays valid until the next ReleaseAll.
  std::span<unsigned char> Acquire(uint64_t size);
  void ReleaseAll();
  void FreeIdle() noexcept;  // mapped buffers keep their memory

private:
  LargeBuffer TakeIdle(uint64_t size);

  std::vector<LargeBuffer> m_idle;
  std::vector<LargeBuffer> m_in_use;
};

}  // namespace qox
