// Drawings in DrawingML.
#pragma once

#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

// What w:drawing shows. A drawing that can't be read leaves its place empty, with a warning; with a twin in the older
// language it adds nothing.
void BuildDrawing(WordBuild& build, const Story& story, const XML::Node& drawing, bool has_twin,
                  Layout::Paragraph& into);

}  // namespace qox::OOXML
