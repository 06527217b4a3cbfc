// What becomes of drawn pixels (blue, green, red, alpha) that serve as a mask or go into an image. All work in place.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "pdf/colour/Function.h"

namespace qox::PDF {

// The luminosity of a soft mask's group, passed through its transfer function if there is one, becomes the opacity of
// black pixels without padding: gray and alpha, or blue, green, red and alpha. `stride` is the length of a row now.
void LuminanceMaskToGrayAlpha(std::vector<uint8_t>& pixels, size_t width, size_t height, size_t stride,
                              const Function& transfer);
void LuminanceMaskToBGRA(std::vector<uint8_t>& pixels, size_t width, size_t height, size_t stride,
                         const Function& transfer);

// Rows without padding become RGB rows, each of which begins at a multiple of four bytes: (3 * width + 3) & ~3 apart.
void PackBGRAToRGBRows(uint8_t* pixels, size_t width, size_t height);

}  // namespace qox::PDF
