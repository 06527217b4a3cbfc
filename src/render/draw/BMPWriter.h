// Bitmaps without compression, 24 bits a pixel. Their rows go from the last to the first.
#pragma once

#include <cstdint>

#include "io/streams/FilterRW.h"

namespace qox::PDF {

// Of red, green and blue, or of greys; a row of them begins every `stride` bytes.
void WriteBMP(Filters::FilterWriter& out, const uint8_t* rows, uint32_t width, uint32_t height, size_t stride,
              bool is_gray);

}  // namespace qox::PDF
