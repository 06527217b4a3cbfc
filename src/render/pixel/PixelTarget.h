// The pixels of a page or a group in memory: bytes of 1, 3 or 4 colour components, then alpha. They are premultiplied,
// and 255 is full light for each kind: grey; blue, green, red; or what is left of white under cyan, magenta, yellow and
// black ink (255 less the ink).
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "graphics/vector/PixelBox.h"

namespace qox::PDF {

struct PixelTarget {
  uint8_t* first_row = nullptr;
  int32_t width = 0, height = 0;
  ptrdiff_t stride = 0;  // bytes from one row to the next; negative when the rows lie upwards in memory
  int components = 3;

  int PixelSize() const noexcept { return components + 1; }
  bool IsCMYK() const noexcept { return components == 4; }
  uint8_t* Row(int32_t y) const noexcept { return first_row + y * stride; }
  uint8_t* Pixel(int32_t x, int32_t y) const noexcept { return Row(y) + ptrdiff_t{x} * PixelSize(); }
  PixelBox Box() const noexcept { return {0, 0, width - 1, height - 1}; }
};

// One colour as it is painted: its components, or up to 32 amounts of spot inks, then alpha.
inline constexpr int kMaxSpotInks = 32;
using SpanColor = std::array<uint8_t, kMaxSpotInks + 1>;

}  // namespace qox::PDF
