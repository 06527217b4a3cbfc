// Many pixels of 4 bytes at once, in loops that compilers turn into vector code
#pragma once

#include "render/pixel/PixelMath.h"

namespace qox::PDF {

class PixelBlock {
public:
  static constexpr int kPixels = 32, kBytes = 4 * kPixels;

  static PixelBlock Load(const uint8_t* pixels) noexcept {
    PixelBlock block;
    std::memcpy(block.m_pixels, pixels, kBytes);
    return block;
  }
  static PixelBlock Repeat(const uint8_t* color) noexcept {
    PixelBlock block;
    uint32_t pixel;
    std::memcpy(&pixel, color, 4);
    for (uint32_t& p : block.m_pixels) p = pixel;
    return block;
  }
  void Store(uint8_t* pixels) const noexcept { std::memcpy(pixels, m_pixels, kBytes); }

  bool IsEmpty() const noexcept {
    uint32_t any = 0;
    for (const uint32_t pixel : m_pixels) any |= pixel;
    return any >> 24 == 0;
  }
  bool IsOpaque() const noexcept {
    uint32_t all = 0xFFFFFFFF;
    for (const uint32_t pixel : m_pixels) all &= pixel;
    return all >> 24 == 255;
  }

  void Scale(const uint8_t* covers) noexcept {
    PixelBlock factors;
    for (int i = 0; i < kPixels; ++i) factors.m_pixels[i] = covers[i];
    for (uint32_t& factor : factors.m_pixels) factor = Spread(factor);
    Multiply(factors);
  }
  // Pixels without alpha may hold anything: afterwards they are all 0.
  void ClearEmpty() noexcept {
    for (uint32_t& pixel : m_pixels) pixel = pixel >> 24 ? pixel : 0;
  }
  // Normal: these pixels under others. Those without alpha count as all 0.
  void PutUnder(const PixelBlock& above) noexcept {
    PixelBlock rest;
    for (int i = 0; i < kPixels; ++i) rest.m_pixels[i] = Spread(255 - (above.m_pixels[i] >> 24));
    ClearEmpty();
    Multiply(rest);
    // No sum exceeds 255: each byte is at most the room that the ones above leave.
    for (int i = 0; i < kBytes; ++i) {
      const uint8_t room = 255 - above.Bytes()[i], own = Bytes()[i];
      Bytes()[i] = static_cast<uint8_t>(above.Bytes()[i] + (own < room ? own : room));
    }
  }

  void PaintOn(uint8_t* pixels) const noexcept {
    if (IsOpaque()) return Store(pixels);
    if (IsEmpty()) return;
    PixelBlock below = Load(pixels);
    below.PutUnder(*this);
    below.Store(pixels);
  }

private:
  static uint32_t Spread(uint32_t byte) noexcept {
    byte |= byte << 8;
    return byte | byte << 16;
  }
  uint8_t* Bytes() noexcept { return reinterpret_cast<uint8_t*>(m_pixels); }
  const uint8_t* Bytes() const noexcept { return reinterpret_cast<const uint8_t*>(m_pixels); }
  void Multiply(const PixelBlock& factors) noexcept {
    for (int i = 0; i < kBytes; ++i) {
      const auto t = static_cast<uint16_t>(Bytes()[i] * factors.Bytes()[i] + 128);
      Bytes()[i] = static_cast<uint8_t>(static_cast<uint16_t>(t + (t >> 8)) >> 8);
    }
  }

  alignas(16) uint32_t m_pixels[kPixels];
};

}  // namespace qox::PDF
