// Pictures that fill a shape, or are one.
#pragma once

#include "layout/drawing/Picture.h"
#include "ooxml/drawing/paint/FlowFillProperties.h"

namespace qox::OOXML {

// A picture of an office file, which tells by itself how a photo is turned.
std::shared_ptr<const Layout::ImageSource> MakeImageSource(const opc::Part& file);

// Null when the package hasn't the picture. Linked files are never fetched.
std::shared_ptr<const Layout::ImageSource> FindPicture(const FlowBlipFillProperties& fill);

// The picture as it lies in this area, from which it may stand out. It has no source when the file isn't in the
// package, or when nothing of it would be seen.
Layout::Picture MakePicture(const FlowBlipFillProperties& fill, const ColorContext& colors, Layout::Area area);

}  // namespace qox::OOXML
