// The place of a paragraph in its list, and what changed there.
#pragma once

#include "ooxml/word/text/ParagraphFormats.h"

namespace qox::OOXML {

void SetItem(WordBuild& build, const Story& story, const ParagraphFormats& formats, const XML::Node* properties,
             Layout::Paragraph& paragraph);

}  // namespace qox::OOXML
