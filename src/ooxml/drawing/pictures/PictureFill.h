// Pictures that fill a shape, or are one.
#pragma once

#include "layout/drawing/Picture.h"
#include "ooxml/drawing/paint/FlowFillProperties.h"

namespace qox::OOXML {

// The file in the package that has the picture; null when there is none. Linked files are never fetched.
const opc::Part* FindPicture(const FlowBlipFillProperties& fill);

// The picture as it lies in this area, from which it may stand out. It has no source when the file isn't in the
// package, or when nothing of it would be seen.
Layout::Picture MakePicture(const FlowBlipFillProperties& fill, const ColorContext& colors, Layout::Area area);

}  // namespace qox::OOXML
