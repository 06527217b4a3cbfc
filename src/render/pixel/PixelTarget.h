// The pixels of a page or a group in memory: bytes of 1, 3 or 4 colour components, then alpha. They are premultiplied,
// and 255 is full light for each kind: grey; blue, green, red; or what is left of white under cyan, magenta, yellow and
// black ink (255 less the ink).
//
// They may be a part of a larger picture. It is drawn as if all of it was there, so that its parts fit together: what
// depends on the picture, such as where a clip ends or whether a pattern repeats, goes by the whole.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "graphics/vector/PixelBox.h"

namespace qox::PDF {

class PaintedRows;

struct PixelTarget {
  uint8_t* first_row = nullptr;
  int32_t width = 0, height = 0;
  ptrdiff_t stride = 0;  // bytes from one row to the next; negative when the rows lie upwards in memory
  int components = 3;
  int32_t x = 0, y = 0;            // of the first pixel, in the whole picture
  PixelBox picture{};              // all of it; empty: no more than is there
  PaintedRows* painted = nullptr;  // notes what is painted, if somebody wants to know

  int PixelSize() const noexcept { return components + 1; }
  bool IsCMYK() const noexcept { return components == 4; }
  uint8_t* Row(int32_t index) const noexcept { return first_row + index * stride; }  // of those that are there
  uint8_t* Pixel(int32_t at_x, int32_t at_y) const noexcept {
    return Row(at_y - y) + ptrdiff_t{at_x - x} * PixelSize();
  }
  // In planes that have a byte for each pixel, row after row
  size_t Index(int32_t at_x, int32_t at_y) const noexcept {
    return static_cast<size_t>(at_y - y) * static_cast<size_t>(width) + static_cast<size_t>(at_x - x);
  }
  PixelBox Box() const noexcept { return {x, y, x + width - 1, y + height - 1}; }
  PixelBox Picture() const noexcept { return picture.IsEmpty() ? Box() : picture; }
};

// One colour as it is painted: its components, or up to 32 amounts of spot inks, then alpha.
inline constexpr int kMaxSpotInks = 32;
using SpanColor = std::array<uint8_t, kMaxSpotInks + 1>;

}  // namespace qox::PDF
