/*
 * Gets and frees the aligned heap block under the growable arrays, and raises the failures that
 * those arrays can run into.
 */
#include "base/core/AlignedBuffer.h"

#include <cstdlib>
#include <stdexcept>

#include "base/core/Exception.h"

namespace qox {

void AlignedBuffer<16>::Free() noexcept {
  std::free(m_data);
  m_data = nullptr;
  m_capacity = 0;
}

void AlignedBuffer<16>::Allocate(uint32_t num_bytes) {
  Free();
  if (num_bytes == 0) return;
  // aligned_alloc wants a multiple of the alignment: 20 bytes become 32. The sum is done in 64
  // bits, as it could wrap in 32.
  const uint64_t rounded = (uint64_t{num_bytes} + 15) & ~uint64_t{15};
  m_data = static_cast<unsigned char*>(std::aligned_alloc(16, rounded));
  if (!m_data) {
    throw Common::BadAllocException("allocated_array == 0", __LINE__, "Common/AlignedBuffer",
                                    "Allocate(UInt32 num_bytes)", static_cast<uint32_t>(rounded));
  }
  // The size asked for, 20 and not 32, so that callers can divide it by their element size.
  m_capacity = num_bytes;
}

void ThrowArrayTooLarge(uint64_t num_bytes) {
  throw Common::BadAllocException("new_size is over the maximum capacity of AlignedBuffer.", __LINE__,
                                  "Common/StackBackedStorage", "GrowHeapArray(UInt32 old_size, UInt32 new_size)",
                                  static_cast<uint32_t>(num_bytes));
}

void ThrowOutOfBounds() { throw std::runtime_error("Out of bounds access in FlexVector"); }

}  // namespace qox
