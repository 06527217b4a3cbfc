// Colours in 32 bits, 0xAARRGGBB: in memory their bytes are blue, green, red and alpha.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

#include "base/core/Rounding.h"

namespace qox::Common {

inline uint8_t LerpByte(double from, double to, double factor) noexcept {
  return static_cast<uint8_t>(std::clamp(RoundEven(from * (1 - factor) + to * factor), 0, 255));
}

// Moves a colour towards another one, alpha included; by 0 it stays, by 1 it arrives.
inline uint32_t LerpRGBA(uint32_t from, uint32_t to, double factor) noexcept {
  uint32_t color = 0;
  for (int shift = 0; shift < 32; shift += 8)
    color |= uint32_t{LerpByte(from >> shift & 255, to >> shift & 255, factor)} << shift;
  return color;
}

inline uint32_t WithAlpha(uint32_t color, uint8_t alpha) noexcept { return (color & 0xFFFFFF) | uint32_t{alpha} << 24; }

// Which byte of a pixel each channel is.
using ChannelOrder = std::array<uint8_t, 4>;
inline ChannelOrder Compose(const ChannelOrder& order, const ChannelOrder& permutation) noexcept {
  return {permutation[order[0]], permutation[order[1]], permutation[order[2]], permutation[order[3]]};
}

}  // namespace qox::Common
