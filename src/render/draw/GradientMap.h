// The colours of a gradient map from a picture: see ColorPostProcess.h.
#pragma once

#include <memory>
#include <vector>

#include "io/streams/Filter.h"

namespace qox::PDF {

// 256 colours in BGRA from the upper edge of the picture, which is stretched to that: black becomes the first one.
std::vector<uint32_t> ReadGradientMap(std::unique_ptr<Filters::Filter> picture);

}  // namespace qox::PDF
