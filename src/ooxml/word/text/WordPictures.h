// Pictures in the lines of Word's text, as DrawingML and as its forerunner VML describe them.
#pragma once

#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

// w:drawing, w:pict and w:object. What holds no picture adds nothing.
void BuildPictures(WordBuild& build, const Story& story, const XML::Node& node, Layout::Paragraph& into);

}  // namespace qox::OOXML
