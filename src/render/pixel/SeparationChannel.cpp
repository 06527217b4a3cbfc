/*
 * Changes the size of an ink's plane: bytes inside both sizes keep their row and column, and new
 * room is 0, nothing painted.
 */
#include "render/pixel/SeparationChannel.h"

#include <algorithm>

namespace qox::PDF {

void SeparationChannel::Resize(int32_t new_width, int32_t new_height) {
  if (new_width == width && new_height == height) return;
  std::vector<uint8_t> resized(static_cast<size_t>(new_width) * static_cast<size_t>(new_height));
  const int32_t common = std::min(width, new_width);
  for (int32_t y = 0; !plane.empty() && y < std::min(height, new_height); ++y)
    std::copy_n(plane.data() + static_cast<size_t>(y) * width, common,
                resized.data() + static_cast<size_t>(y) * new_width);
  // Replaced last, as the copy needs the old plane and width.
  plane = std::move(resized);
  width = new_width;
  height = new_height;
}

}  // namespace qox::PDF
