// A page taken apart into its inks: cyan, magenta, yellow, black, the alpha of the page, then its spot inks.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "render/pixel/PixelTarget.h"
#include "render/pixel/SeparationChannel.h"

namespace qox::PDF {

struct Separation {
  std::string name;                   // UTF-8
  std::array<uint8_t, 4> cmyk;        // what the full ink looks like
  std::shared_ptr<uint8_t[]> pixels;  // the first five share one picture
  int32_t width, height;
  size_t stride;
  int components;  // bytes from one pixel to the next
  int channel;     // the byte of each pixel that counts: 0 is no ink, 255 all of it

  std::vector<uint8_t> GetPlane() const;  // those bytes alone, rows without gaps
};

// `draw_page` paints on nothing and puts spot inks into the channels. What `draw_over` adds to the same pixels, such as
// annotations, lands in the first five. It may be empty.
std::vector<Separation> RasterizeSeparations(
    int32_t width, int32_t height,
    const std::function<void(const PixelTarget& page, SeparationChannels& channels)>& draw_page,
    const std::function<void(const PixelTarget& page)>& draw_over = {});

}  // namespace qox::PDF
