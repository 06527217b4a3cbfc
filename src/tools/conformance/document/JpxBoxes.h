// What a picture in JPEG 2000 says of itself in front of its data, in boxes (see Jp2Boxes.h):
//
//   jp2h    has ihdr: height (4), width (4), channels (2), depth less 1 (1; 255: see bpcc) ...
//               bpcc: the depth less 1 of each channel
//               colr: method (1), precedence (1), approximation (1), for method 1 the number of a colour space (4)
//               cdef: a count (2), then channel (2), kind (2; 0: colour) and its colour (2) for each
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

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

// From the beginning of a file. None for bare data, or when the boxes go on behind it.
std::optional<JpxBoxes> ReadJpxBoxes(std::span<const unsigned char> data);

}  // namespace qox::PDF::PDFA
