// Puts objects on a canvas of the layout. Groups dissolve: each object gets the matrix of all groups around it.
#pragma once

#include "layout/elements/insets/Canvas.h"
#include "ooxml/drawing/objects/DrawingObject.h"
#include "ooxml/drawing/objects/iDrawingHost.h"

namespace qox::OOXML {

// `place` is that of the object before it is turned. What its own offset and size say doesn't count.
void DrawObject(DrawingObject object, Layout::Area place, const iDrawingHost& host, Layout::Canvas& into);

}  // namespace qox::OOXML
