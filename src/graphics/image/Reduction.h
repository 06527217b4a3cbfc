// Pictures with fewer colours: black and white, or a palette.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace qox::Img {

struct PixelRows {
  const uint8_t* data;
  uint32_t width;
  uint32_t height;
  size_t stride;  // from one row to the next
};

// Rows of bits without padding between them, 1 is white. Greys below 127 become black or, with `dither`, as many dots
// as they are dark.
std::vector<uint8_t> ToMonochrome(const PixelRows& gray, bool dither);

struct PaletteImage {
  std::vector<uint8_t> indices;  // rows without padding
  std::vector<uint8_t> palette;  // RGB, at most 256 entries
};

// The best palette that can be had for RGBA pixels. One that has no more than 256 colours keeps them.
PaletteImage Quantize(const PixelRows& rgba);
// Faster, with a palette of the most frequent colours, and without opacity
PaletteImage QuantizeByPopulation(const PixelRows& rgba, bool dither);

}  // namespace qox::Img
