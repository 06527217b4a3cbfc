// What stands in the place of a picture that isn't in the file: a frame, and a small sheet with a red cross.
#pragma once

#include "layout/drawing/Shape.h"

namespace qox::OOXML {

std::vector<std::shared_ptr<const Layout::Shape>> MakeMissingPictureContent(Layout::Vec size);

}  // namespace qox::OOXML
