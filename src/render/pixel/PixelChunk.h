// Some pixels of a row on their way through masks and groups
#pragma once

#include "render/pixel/PixFmt.h"

namespace qox::PDF {

// What the soft mask lets through of some pixels of a row
void ReadMask(const PaintState& state, int32_t x, int32_t y, int32_t count, uint8_t* values);

struct PixFmt::Chunk {
  static constexpr int32_t kMost = 64;

  int32_t x, y, count;
  int size;               // of a colour
  uint8_t covers[kMost];  // how much of each pixel the element covers
  uint8_t masks[kMost];   // what the soft mask lets through
  uint8_t colors[kMost * (kMaxSpotInks + 1)];

  uint8_t* Color(int32_t i) noexcept { return colors + i * size; }
  uint8_t Alpha(int32_t i) const noexcept { return colors[(i + 1) * size - 1]; }
};

}  // namespace qox::PDF
