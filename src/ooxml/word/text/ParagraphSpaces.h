// The space between a paragraph and its neighbour above.
#pragma once

#include "ooxml/word/text/ParagraphFormats.h"

namespace qox::OOXML {

// The paragraph was added last. Both may lose space.
void JoinWithNeighbour(WordBuild& build, const Story& story, const ParagraphFormats& formats,
                       Layout::Paragraph& paragraph);

}  // namespace qox::OOXML
