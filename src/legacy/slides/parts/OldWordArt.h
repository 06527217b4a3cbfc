// Letters that are shapes themselves: their text, font and size are options of the shape.
#pragma once

#include "legacy/drawing/DrawingLook.h"

namespace qox::Legacy {

// p:txBody for shapes that have such a text
void WriteWordArt(XML::Tree& tree, const XML::Node& shape, const ShapeOptions& options, const LookSource& source);

}  // namespace qox::Legacy
