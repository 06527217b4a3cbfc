// What becomes of a pixel under another one, for each blend mode. All values are premultiplied bytes.
#pragma once

#include <cstdint>

#include "pdf/content/GState.h"

namespace qox::PDF {

struct BlendFunctions {
  // One component: the backdrop d with its alpha, the source s with its alpha; neither alpha may be 0.
  uint8_t (*mix)(uint32_t d, uint32_t s, uint32_t d_alpha, uint32_t s_alpha);
  // A row of pixels with `components` and alpha. Sources without alpha change nothing, empty pixels take the source.
  void (*mix_row)(uint8_t* pixels, const uint8_t* colors, int32_t count, int components);
};

// Hue, saturation, colour and luminosity need colours of 3 or 4 components; for others, and for single components, they
// are Normal.
const BlendFunctions& GetBlendFunctions(BlendMode mode, int components) noexcept;

}  // namespace qox::PDF
