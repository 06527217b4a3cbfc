// What the loops over pixels share. M(x), a product of bytes divided by 255 and rounded, is Div255; a sum of products
// is rounded once.
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>

#include "base/core/Rounding.h"

// For loops over pixels: they are compiled once more for processors with AVX2, which do several times as many at once.
// The loader chooses, which is too early for ThreadSanitizer.
#if defined(__x86_64__) && !defined(__SANITIZE_THREAD__)
#define QOX_VECTORIZED __attribute__((target_clones("avx2", "default")))
#else
#define QOX_VECTORIZED
#endif

namespace qox::PDF {

constexpr uint8_t MulByte(uint32_t a, uint32_t b) noexcept { return static_cast<uint8_t>(Div255(a * b)); }
// Both alphas, or both shapes, together
constexpr uint8_t UnionByte(uint32_t a, uint32_t b) noexcept { return static_cast<uint8_t>(a + b - Div255(a * b)); }
constexpr uint8_t ToByteClamped(uint32_t x) noexcept { return static_cast<uint8_t>(std::min(x, 255u)); }

// Four bytes at once, each in 16 bits of a word
class FourBytes {
public:
  static FourBytes Load(const uint8_t* p) noexcept {
    uint32_t x;
    std::memcpy(&x, p, 4);
    return FourBytes((x & 0xFF00FF) | uint64_t{x >> 8 & 0xFF00FF} << 32);
  }
  void Store(uint8_t* p) const noexcept {
    const auto x = static_cast<uint32_t>(m_lanes | m_lanes >> 24);
    std::memcpy(p, &x, 4);
  }
  FourBytes Scaled(uint32_t factor) const noexcept {
    const uint64_t t = m_lanes * factor + kHalves;
    return FourBytes((t + (t >> 8 & kBytes)) >> 8 & kBytes);
  }
  FourBytes operator+(FourBytes other) const noexcept {  // up to 255
    const uint64_t sum = m_lanes + other.m_lanes;
    return FourBytes((sum | (sum >> 8 & kOnes) * 255) & kBytes);
  }

private:
  static constexpr uint64_t kBytes = 0x00FF00FF'00FF00FF, kHalves = 0x00800080'00800080, kOnes = 0x00010001'00010001;
  explicit FourBytes(uint64_t lanes) noexcept : m_lanes(lanes) {}
  uint64_t m_lanes;
};

}  // namespace qox::PDF
