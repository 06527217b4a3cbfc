// Pictures whose pixels under redacted areas get one colour. The others keep their samples, unless the codec loses
// some.
#pragma once

#include "tools/redact/Regions.h"

namespace qox::PDF {

// A new image for the element, with its masks. Null when its samples can't be read.
SDF::Obj* RedactImage(const Element& image, const Regions& regions, const Tiling* tiling, const ColorPt& color,
                      SDF::Document& doc);

}  // namespace qox::PDF
