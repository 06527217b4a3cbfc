// A block for scratch images: on the heap while it is small, else in an address range of its own.
#pragma once

#include <cstdint>
#include <cstdlib>
#include <memory>

#include "os/Files.h"

namespace qox {

class LargeBuffer {
public:
  static constexpr uint32_t kThreshold = 0x40000000;

  explicit LargeBuffer(uint32_t threshold = kThreshold) noexcept : m_threshold(threshold) {}
  LargeBuffer(LargeBuffer&& other) noexcept { swap(other); }
  LargeBuffer& operator=(LargeBuffer&& other) noexcept {
    swap(other);
    return *this;
  }

  // Replaces the memory by at least that many bytes, aligned to 64; the contents are lost. 0 does nothing.
  void Allocate(uint64_t num_bytes);
  void FreeHeap() noexcept;

  unsigned char* data() const noexcept { return m_mapping.size() ? m_mapping.data() : m_heap.get(); }
  uint64_t Capacity() const noexcept { return m_mapping.size() ? m_mapping.size() : m_heap_size; }
  void swap(LargeBuffer& other) noexcept;

private:
  struct Deleter {
    void operator()(unsigned char* block) const noexcept { std::free(block); }
  };

  std::unique_ptr<unsigned char, Deleter> m_heap;
  uint64_t m_heap_size = 0;
  os::Mapping m_mapping;
  uint32_t m_threshold = kThreshold;
};

}  // namespace qox
