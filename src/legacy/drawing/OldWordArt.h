// Letters that are shapes themselves: their text, font and size are options of the shape.
#pragma once

#include "legacy/drawing/DrawingLook.h"

namespace qox::Legacy {

// The text body, under the name that the drawing has for it, for shapes that have such a text. `shape_code` bends it.
void WriteWordArt(XML::Tree& tree, const XML::Node& shape, XML::Name body_name, uint16_t shape_code,
                  const ShapeOptions& options, const LookSource& source);

}  // namespace qox::Legacy
