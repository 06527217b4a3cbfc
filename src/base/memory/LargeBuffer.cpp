/*
 * Holds one block, either on the heap or in a mapping, with the threshold deciding which. The old
 * memory is released before the new is requested, so the two never add up.
 */
#include "base/memory/LargeBuffer.h"

#include <utility>

namespace qox {

void LargeBuffer::Allocate(uint64_t num_bytes) {
  if (num_bytes == 0) return;
  FreeHeap();
  m_mapping.Release();
  if (num_bytes < m_threshold) {
    constexpr uint64_t kAlignment = 64;
    // aligned_alloc wants a multiple of the alignment: 100 bytes become 128, though the capacity
    // is recorded as 100.
    const uint64_t rounded = (num_bytes + kAlignment - 1) & ~(kAlignment - 1);
    m_heap.reset(static_cast<unsigned char*>(std::aligned_alloc(kAlignment, rounded)));
    if (m_heap) {
      m_heap_size = num_bytes;
      return;
    }
  }
  // Reached for sizes from the threshold up, and also when the heap had no memory.
  m_mapping = os::Mapping(num_bytes);
}

void LargeBuffer::FreeHeap() noexcept {
  m_heap.reset();
  m_heap_size = 0;
}

void LargeBuffer::swap(LargeBuffer& other) noexcept {
  std::swap(m_heap, other.m_heap);
  std::swap(m_heap_size, other.m_heap_size);
  std::swap(m_mapping, other.m_mapping);
  std::swap(m_threshold, other.m_threshold);
}

}  // namespace qox
