// Tables on slides: a:tbl.
#pragma once

#include "ooxml/drawing/objects/iDrawingHost.h"
#include "ooxml/slide/tables/SlideTableStyle.h"

namespace qox::Slides {

// Rows become higher where their text needs it, even if they reach beyond the canvas.
void BuildSlideTable(const OOXML::DrawingObject& table, const SlideTableStyles& styles, const OOXML::iDrawingHost& host,
                     Layout::Canvas& into);

}  // namespace qox::Slides
