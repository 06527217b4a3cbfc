// What stands beside Word's text: where it stands, and how the text flows around it.
#pragma once

#include "layout/elements/boxes/FloatingBox.h"
#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

// An empty box for the content of wp:anchor.
Layout::FloatingBox& AddFloat(const XML::Node& anchor, const Layout::PageFormat& page, Layout::Paragraph& into);

// Paragraphs with w:framePr, initial letters among them, and tables with w:tblpPr go into boxes that float beside the
// next paragraph without.
bool IsPositioned(const XML::Node& frame);  // else w:framePr changes nothing
void SetFrame(WordBuild& build, const Layout::Element& content, const XML::Node& properties);
void FloatFrames(WordBuild& build, Layout::ContentNode& node);

}  // namespace qox::OOXML
