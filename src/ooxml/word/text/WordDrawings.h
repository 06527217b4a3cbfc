// Drawings in DrawingML.
#pragma once

#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

// The pictures, text boxes and plain rectangles of w:drawing. What holds none of them adds nothing.
void BuildDrawing(WordBuild& build, const Story& story, const XML::Node& drawing, Layout::Paragraph& into);

}  // namespace qox::OOXML
