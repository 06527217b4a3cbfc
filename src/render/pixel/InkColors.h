// What an ink looks like on screen or in process colours, for each of its 256 tints; and the pictures of all inks laid
// over the pixels of a page.
#pragma once

#include <array>
#include <vector>

#include "render/pixel/PixelTarget.h"
#include "render/pixel/SeparationChannel.h"

namespace qox::PDF {

// How much ink a byte of a plane stands for under the alpha of its pixel; 0 where there is none
uint8_t GetTint(uint8_t ink, uint32_t alpha) noexcept;

class InkColors {
public:
  using Color = std::array<uint8_t, 4>;  // red, green, blue; or amounts of cyan, magenta, yellow and black

  // `components`: 3 or 4. On screen an ink may look as what stands for it in process colours.
  InkColors(const SeparationChannel& ink, int components, bool via_cmyk);
  const Color& operator[](uint8_t tint) const noexcept { return m_colors[tint]; }  // 255: full

private:
  std::array<Color, 256> m_colors;
};

// The inks that can be seen at a pixel, as one colour
class InkMerger {
public:
  InkMerger(const SeparationChannels& inks, int components, bool via_cmyk);
  bool IsEmpty() const noexcept { return m_inks.empty(); }
  // For the pixel of this number in the planes, whose alpha is that of the page: what its red, green and blue are to be
  // multiplied with, or what is to be taken from the light of its 4 components. False when there is no ink.
  bool GetColor(size_t pixel, uint8_t alpha, InkColors::Color& color) const;

private:
  struct Ink {
    const uint8_t* plane;
    InkColors colors;
  };
  std::vector<Ink> m_inks;
  int m_components;
};

// Mixes the inks into the pixels of their page or group and removes them. When separations are wanted, only those stay
// apart that aren't named like process colours.
void FoldInks(const PixelTarget& target, SeparationChannels& inks, bool keeps_separations = false);

}  // namespace qox::PDF
