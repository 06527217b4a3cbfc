/*
 * Writes rows of pixels as an uncompressed bitmap: a header of 54 bytes, then the rows bottom-up,
 * each turned from RGB to BGR or spread from one grey byte to three.
 */
#include "render/draw/BMPWriter.h"

#include <array>
#include <vector>

namespace qox::PDF {

void WriteBMP(Filters::FilterWriter& out, const uint8_t* rows, uint32_t width, uint32_t height, size_t stride,
              bool is_gray) {
  // Rounds a row up to a multiple of 4 bytes: a width of 5 gives 15, so 16.
  const uint32_t row_size = (3 * width + 3) & ~3u;
  std::array<uint8_t, 54> header{'B', 'M'};
  auto put = [&](size_t offset, uint32_t value) {
    for (size_t i = 0; i < 4; ++i) header[offset + i] = static_cast<uint8_t>(value >> 8 * i);
  };
  put(2, row_size * height + 54);
  put(10, 54);  // where the pixels begin
  put(14, 40);
  put(18, width);
  put(22, height);
  header[26] = 1;
  header[28] = 24;
  out.WriteBuffer(header.data(), header.size());
  std::vector<uint8_t> row(row_size);
  for (uint32_t y = height; y-- > 0;) {
    const uint8_t* pixel = rows + y * stride;
    for (uint32_t x = 0; x < width; ++x, pixel += is_gray ? 1 : 3)
      for (uint32_t i = 0; i < 3; ++i) row[3 * x + i] = pixel[is_gray ? 0 : 2 - i];
    out.WriteBuffer(row.data(), row.size());
  }
}

}  // namespace qox::PDF
