// What viewers lay over finished pictures. Pixels are 4 bytes, the last one alpha; the order of the others doesn't
// matter. What lies outside of a picture is left out.
#pragma once

#include <array>
#include <functional>

#include "graphics/pixel/PixArray.h"
#include "graphics/vector/Scanline.h"

namespace qox::PDF {

// Inverts the bits that are set in the colour, as far as the row covers the pixels. They have 3 or 4 bytes, of which a
// fourth one stays; the array counts bytes.
void InvertScanline(const Scanline& row, const PixArray<uint8_t>& picture, int pixel_size,
                    const std::array<uint8_t, 3>& color);

// Mixes a colour in, as much as its alpha and a mask of the same size say. The alpha of the picture stays.
void TintThroughMask(const PixArray<uint32_t>& picture, const PixArray<uint8_t>& mask,
                     const std::array<uint8_t, 4>& color);

// Both pictures are premultiplied. A source of one row goes over all rows.
void MultiplyComposite(const PixArray<uint32_t>& picture, const PixArray<uint32_t>& source);

// Multiplies a picture by colours that are made for each span of a row. The covers of the spans don't count.
using SpanColors = std::function<void(int32_t x, int32_t y, int32_t count, uint32_t* colors)>;
void MultiplyScanline(const Scanline& row, const PixArray<uint32_t>& picture, const SpanColors& make_colors);

}  // namespace qox::PDF
