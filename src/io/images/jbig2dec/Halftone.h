// Grey pictures made of patterns, one for each cell of a grid (ITU-T T.88, 6.6 and 6.7).
#pragma once

#include "io/images/jbig2dec/PixelDecoder.h"

namespace qox::Filters::JBIG2 {

Symbols DecodePatterns(Bytes data, Budget& budget);  // from white to black, mostly
// The data begin behind the place of the region.
Bitmap DecodeHalftone(Bytes data, const Symbols& patterns, uint32_t width, uint32_t height, Budget& budget);

}  // namespace qox::Filters::JBIG2
