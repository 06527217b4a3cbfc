// Drawings in VML, the older language.
#pragma once

#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

// The pictures and text boxes among the shapes of w:pict or w:object
void BuildShapes(WordBuild& build, const Story& story, const XML::Node& node, Layout::Paragraph& into);

}  // namespace qox::OOXML
