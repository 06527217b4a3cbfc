// Random numbers that need not be secret, and identifiers that sort by the time of their making.
#pragma once

#include <array>
#include <cstdint>
#include <string>

namespace qox {

class XorShift128 {
public:
  explicit XorShift128(uint32_t seed = 0) noexcept;  // 0 takes a seed from the clock

  void Seed(uint32_t seed) noexcept;
  uint32_t Next() noexcept;
  double NextDouble() noexcept { return Next() * 0x1p-32; }  // 0 or above, below 1

private:
  uint32_t m_x, m_y, m_z, m_w;
};

class TimeOrderedIds {
public:
  explicit TimeOrderedIds(uint32_t seed = 0) noexcept : m_random(seed) {}

  // 20 characters of "-", digits, letters and "_", each greater than the one before.
  std::string NextId();
  std::string NextId(uint64_t milliseconds_since_1970);

private:
  uint64_t m_last_time = 0;
  std::array<uint8_t, 12> m_digits{};  // in base 64
  XorShift128 m_random;
};

}  // namespace qox
