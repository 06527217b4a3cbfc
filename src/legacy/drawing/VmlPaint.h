// What shapes of old office files are painted with, as children of a VML element: fill, line, shadow and depth.
#pragma once

#include "io/schema/Tree.h"
#include "legacy/drawing/VmlShape.h"

namespace qox::Legacy {

std::string GetVmlColour(uint32_t colour);  // "#ff0000"

// Nothing for a plain colour, which is an attribute of the element.
void PutVmlFill(XML::Tree& tree, const XML::Node& shape, const ShapeOptions& options, const LinkVmlPicture& link);
void PutVmlStroke(XML::Tree& tree, const XML::Node& shape, const ShapeOptions& options);
void PutVmlShadow(XML::Tree& tree, const XML::Node& shape, const ShapeOptions& options);
void PutVmlDepth(XML::Tree& tree, const XML::Node& shape, const ShapeOptions& options);

}  // namespace qox::Legacy
