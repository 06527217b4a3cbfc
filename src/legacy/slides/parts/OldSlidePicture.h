// What pictures of old slides show: cropped, with one colour made transparent, brighter or with more contrast.
#pragma once

#include "legacy/slides/file/OldSlide.h"

namespace qox::Legacy {

// p:blipFill with the picture of this relationship
void WritePictureFill(XML::Tree& tree, const XML::Node& picture, const std::string& id, const ShapeOptions& options);

}  // namespace qox::Legacy
