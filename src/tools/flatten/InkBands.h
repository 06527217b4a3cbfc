// Where a picture of a page isn't white, in parts that aren't too large.
#pragma once

#include <vector>

#include "graphics/vector/PixelBox.h"
#include "tools/content/PagePicture.h"

namespace qox::PDF {

// From top to bottom, with as many pixels at most. Each begins a little above the end of the one before, or else a line
// would show between them.
std::vector<PixelBox> FindInkBands(const PagePicture& picture, uint64_t most_pixels);

std::vector<uint8_t> CopyPixels(const PagePicture& picture, const PixelBox& box);  // RGB, row by row

}  // namespace qox::PDF
