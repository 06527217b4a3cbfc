// Scaling of raster images in memory: rows of interleaved samples of 1, 2, 4, 8 or 16 bits, most significant bit first.
#pragma once

#include <cstdint>
#include <vector>

namespace qox::Common {

// Scales by two factors. The result's rows have no padding; its size and depth replace those given: samples of 2, 4
// and 16 bits come out with 8. Raises "Failed to downsample image." when it cannot be done.
void ImageResampleImpl(const unsigned char* source, uint32_t& width, uint32_t& height, size_t stride,
                       uint32_t components, uint32_t& bits_per_component, double scale_x, double scale_y,
                       std::vector<unsigned char>& result);

// Scales an image of 8-bit samples to a size. One that grows to at least four times its size in both directions is
// first enlarged by repeating its pixels, in `image` itself.
void ImageResample(std::vector<unsigned char>& image, uint32_t& width, uint32_t& height, size_t stride,
                   uint32_t components, uint32_t& bits_per_component, uint32_t target_width, uint32_t target_height,
                   std::vector<unsigned char>& result);

}  // namespace qox::Common
