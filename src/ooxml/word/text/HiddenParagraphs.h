// Paragraphs that nobody sees.
#pragma once

#include "ooxml/word/text/ParagraphFormats.h"

namespace qox::OOXML {

// Hidden paragraphs take no room. Nor does an empty one behind a hidden mark, or one that only ends a section.
bool TakesNoRoom(WordBuild& build, const Story& story, const RunFormats& formats, const Layout::Paragraph& paragraph,
                 const XML::Node& node);

}  // namespace qox::OOXML
