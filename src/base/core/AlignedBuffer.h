// One heap block, aligned to 16 bytes, with a 32-bit size: what lies under every growable array.
#pragma once

#include <cstdint>
#include <utility>

namespace qox {

constexpr uint32_t kMaxArrayBytes = 0xFFFFF000;  // no array grows beyond this

template <uint32_t Alignment>
class AlignedBuffer;

template <>
class AlignedBuffer<16> {
public:
  AlignedBuffer() noexcept = default;
  explicit AlignedBuffer(uint32_t num_bytes) { Allocate(num_bytes); }
  AlignedBuffer(AlignedBuffer&& other) noexcept
      : m_data(std::exchange(other.m_data, nullptr)), m_capacity(std::exchange(other.m_capacity, 0)) {}
  AlignedBuffer& operator=(AlignedBuffer&& other) noexcept {
    swap(other);
    return *this;
  }
  ~AlignedBuffer() { Free(); }

  // Frees the old block first and keeps none of its contents. Raises BadAllocException when there is no memory.
  void Allocate(uint32_t num_bytes);

  unsigned char* data() const noexcept { return m_data; }
  uint32_t Capacity() const noexcept { return m_capacity; }
  void swap(AlignedBuffer& other) noexcept {
    std::swap(m_data, other.m_data);
    std::swap(m_capacity, other.m_capacity);
  }

private:
  void Free() noexcept;

  unsigned char* m_data = nullptr;
  uint32_t m_capacity = 0;
};

// Raises the failure of an array that would pass kMaxArrayBytes.
[[noreturn, gnu::cold]] void ThrowArrayTooLarge(uint64_t num_bytes);
[[noreturn, gnu::cold]] void ThrowOutOfBounds();

}  // namespace qox
