// The bitmaps of Windows metafiles (DIB) as files that image readers know (BMP).
//
// A colour is a 32-bit number whose bytes in memory are blue, green, red and one that may be opacity; pixels are the
// same. Sizes that the header states are checked against the bytes that are there.
#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <vector>

namespace qox::PDF::EMF {

using Palette = std::vector<uint32_t>;
using PaletteMemory = std::map<uint16_t, Palette>;  // the last one of each number of bits per pixel

struct DibOptions {
  std::span<const uint32_t> logical_palette;  // the selected one
  bool no_logical_palette = false;            // colour tables hold places in the palette remembered
  uint32_t fill_color = 0xFFFFFF;
  bool fill_transparent = false;  // transparent pixels get the fill colour
  int32_t size_limit = 0;         // larger images that need no change are refused; 0: none are
};

// `header` is the BITMAPINFOHEADER with its colour table or masks. Images of less than 32 bits per pixel get 32, but
// for those of 24 bits and those with coded runs. The result is empty when the data make no image.
std::vector<unsigned char> DibToImageFile(PaletteMemory& memory, std::span<const unsigned char> header,
                                          std::span<const unsigned char> bits, const DibOptions& options);

// Expands a mask of 1 bit per pixel, as far as the bits reach; `pixels` must have room for all rows. Without a palette
// a set bit is white, or black with `invert`.
void ExpandDibToPixels(std::span<const unsigned char> bits, uint32_t width, int32_t height, std::span<uint32_t> pixels,
                       bool bottom_up, bool invert, std::span<const uint32_t> palette);

}  // namespace qox::PDF::EMF
