// What a picture in JPEG 2000 says of itself in front of its data:
//
//   box     length (4 bytes, with these), type (4); a length of 1: the real one follows in 8 bytes, 0: to the end
//   jp2h    has ihdr: height (4), width (4), channels (2), depth less 1 (1; 255: see bpcc) ...
//               bpcc: the depth less 1 of each channel
//               colr: method (1), precedence (1), approximation (1), for method 1 the number of a colour space (4)
//               cdef: a count (2), then channel (2), kind (2; 0: colour) and its colour (2) for each
#pragma once

#include <optional>
#include <vector>

#include "base/core/StringRef.h"

namespace qox::PDF::PDFA {

struct JpxBoxes {
  struct Colors {
    int method, approximation;
    uint32_t space;
  };
  int color_channels = 0;
  std::vector<int> depths;  // of all channels, or of each
  std::vector<Colors> colors;
};

std::optional<JpxBoxes> ReadJpxBoxes(StringRef data);  // none for bare data

}  // namespace qox::PDF::PDFA
