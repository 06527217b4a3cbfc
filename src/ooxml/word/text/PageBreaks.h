// Page breaks inside of paragraphs.
#pragma once

#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

// The layout places what floats where its paragraph begins. Behind a page break that has to be the next page. The
// result is the paragraph with the end of the text.
Layout::Paragraph& SplitAtBreaks(const Story& story, Layout::Paragraph& paragraph);

}  // namespace qox::OOXML
