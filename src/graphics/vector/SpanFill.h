// One colour for all pixels of a row's spans, whatever their covers. What lies outside the picture is left out.
#pragma once

#include <array>

#include "graphics/pixel/PixArray.h"
#include "graphics/vector/Scanline.h"

namespace qox::inline Geometry {

void FillSpans(const Scanline& row, const PixArray<uint32_t>& picture, uint32_t bgra);
// Three bytes a pixel, each of them counts as one in the array. The colour is mixed in by its alpha.
void FillSpansRGB(const Scanline& row, const PixArray<uint8_t>& picture, std::array<uint8_t, 4> rgba);

}  // namespace qox::inline Geometry
