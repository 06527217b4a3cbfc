// Rows of process colours in Normal mode, without masks and groups: almost everything on a page.
#pragma once

#include <cstdint>

namespace qox::PDF {

// Pixels with 1, 3 or 4 components. A step of 0 repeats the one colour or cover.
void MixPlainRow(uint8_t* pixels, int32_t count, int components, const uint8_t* colors, int color_step,
                 const uint8_t* covers, int cover_step);
// Mixes one colour, which covers all pixels alike, into a row.
void FillPlainRow(uint8_t* pixels, int32_t count, int components, const uint8_t* color, uint8_t cover);
// A row of a CoverStamp in one colour, on pixels with 3 components. It reads and writes up to 3 more pixels.
void MixStampRow(uint8_t* pixels, int32_t count, const uint8_t* color, const uint8_t* covers);

}  // namespace qox::PDF
