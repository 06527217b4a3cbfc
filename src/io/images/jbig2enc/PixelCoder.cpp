// The context of a pixel x, from its highest bit down: the pixels x-2 to x+2 two rows above it, x-3 to x+3 in the row
// above, x-4 to x-1 in its own row. From one pixel to the next they move up a bit, and three new ones come in.
#include "io/images/jbig2enc/PixelCoder.h"

#include <algorithm>
#include <utility>

namespace qox::Filters::JBIG2 {
namespace {

constexpr int kUpperStart = 11, kAboveStart = 4;
constexpr uint32_t kStays = 0xFFFF & ~(1u << kUpperStart | 1u << kAboveStart | 1u);

void EncodeRow(ArithmeticEncoder& out, PixelContexts& contexts, const uint32_t* upper, const uint32_t* above,
               const uint32_t* row, uint32_t width) {
  uint32_t context = upper[0] >> 29 << kUpperStart | above[0] >> 28 << kAboveStart;
  for (uint32_t x = 0; x < width; x += 32, ++upper, ++above, ++row) {
    const uint32_t count = std::min(width - x, 32u);
    const uint64_t coming_upper = (uint64_t{upper[0]} << 32 | upper[1]) << 3;
    const uint64_t coming_above = (uint64_t{above[0]} << 32 | above[1]) << 4;
    if ((context | row[0] | coming_upper >> 32 | coming_above >> 32) == 0) {
      out.EncodeRun(contexts[0], 0, count);
      continue;
    }
    for (uint32_t i = 0; i < count; ++i) {
      const uint32_t pixel = row[0] >> (31 - i) & 1;
      out.Encode(contexts[context], pixel);
      context = (context << 1 & kStays) | (coming_upper >> (63 - i) & 1) << kUpperStart |
                (coming_above >> (63 - i) & 1) << kAboveStart | pixel;
    }
  }
}

}  // namespace

void EncodePixels(ArithmeticEncoder& out, PixelContexts& contexts, const Bitmap& bitmap) {
  const std::vector<uint32_t> white(bitmap.GetRowWords() + 1);
  const uint32_t* upper = white.data();
  const uint32_t* above = white.data();
  for (uint32_t y = 0; y < bitmap.GetHeight(); ++y) {
    const uint32_t* row = bitmap.GetRow(y);
    EncodeRow(out, contexts, upper, above, row, bitmap.GetWidth());
    upper = std::exchange(above, row);
  }
}

}  // namespace qox::Filters::JBIG2
