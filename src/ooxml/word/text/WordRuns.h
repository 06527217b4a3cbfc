// What stands in the lines of Word's paragraphs.
#pragma once

#include "ooxml/word/text/RunFormats.h"

namespace qox::OOXML {

// Marks that stand between paragraphs: the next one takes them.
struct WaitingBookmarks {
  std::vector<const XML::Node*> marks;
};

void BuildRuns(WordBuild& build, const Story& story, const RunFormats& formats, Layout::Paragraph& into,
               const XML::Node& parent);

}  // namespace qox::OOXML
