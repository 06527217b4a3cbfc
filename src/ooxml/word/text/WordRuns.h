// What stands in the lines of Word's paragraphs.
#pragma once

#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

// What the runs of a paragraph begin with
struct RunFormats {
  RunProperties base;
  const RunProperties* style;  // of the paragraph's style alone
  // A weight or slant that both this style and the run's style state is none, unless it comes from further out.
  bool outer_bold = false, outer_italic = false, outer_complex_bold = false, outer_complex_italic = false;
  uint32_t paper = 0;
  bool is_formula = false;  // the paragraph has nothing else
};

void OverlayCharacterStyle(const WordStyle& style, const RunFormats& formats, RunProperties& run);

// Marks that stand between paragraphs: the next one takes them.
struct WaitingBookmarks {
  std::vector<const XML::Node*> marks;
};

void BuildRuns(WordBuild& build, const Story& story, const RunFormats& formats, Layout::Paragraph& into,
               const XML::Node& parent);

}  // namespace qox::OOXML
