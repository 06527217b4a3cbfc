/*
 * Paints a row's spans in one colour, either by whole 32-bit pixels or by mixing three bytes a
 * pixel.
 */
#include "graphics/vector/SpanFill.h"

#include <algorithm>

namespace qox::inline Geometry {

void FillSpans(const Scanline& row, const PixArray<uint32_t>& picture, uint32_t bgra) {
  for (const CoverSpan& span : row.Spans()) picture.FillRow(span.x, row.Y(), span.Count(), bgra);
}

void FillSpansRGB(const Scanline& row, const PixArray<uint8_t>& picture, std::array<uint8_t, 4> rgba) {
  const int alpha = rgba[3];
  if (alpha == 0 || row.Y() < 0 || row.Y() >= picture.Height()) return;
  uint8_t* const pixels = picture.Row(row.Y());
  for (const CoverSpan& span : row.Spans()) {
    // The array's width counts bytes, so a third of it is the width in pixels.
    const int32_t end = std::min(span.Last() + 1, picture.Width() / 3);
    for (int32_t x = std::max(span.x, 0); x < end; ++x) {
      for (int i = 0; i < 3; ++i) {
        uint8_t& d = pixels[int64_t{x} * 3 + i];
        // The shift divides by 256, not 255: full alpha would turn 0 into 254 instead of 255,
        // hence its own case.
        d = alpha == 255 ? rgba[i] : static_cast<uint8_t>(d + ((rgba[i] - d) * alpha >> 8));
      }
    }
  }
}

}  // namespace qox::inline Geometry
