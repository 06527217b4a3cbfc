// Drawings in VML, the older language, in Word's text.
#pragma once

#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

// The shapes, pictures and groups of w:pict or w:object. Those that are placed on the page float beside the text.
void BuildVml(WordBuild& build, const Story& story, const XML::Node& node, Layout::Paragraph& into);

}  // namespace qox::OOXML
