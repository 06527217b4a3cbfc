// Frames and floating tables: text that stands beside the text.
#pragma once

#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

// Paragraphs with w:framePr, initial letters among them, and tables with w:tblpPr go into boxes that float beside the
// next paragraph without.
void SetFrame(WordBuild& build, const Layout::Element& content, const XML::Node& properties);
void FloatFrames(WordBuild& build, Layout::ContentNode& node);

}  // namespace qox::OOXML
