// What the file says of the look of a paragraph and its text: the defaults, the table, the style, the list and the
// paragraph itself, one over the other.
#pragma once

#include "ooxml/word/text/RunFormats.h"

namespace qox::OOXML {

struct ParagraphFormats {
  const WordStyle& style;
  ParagraphProperties paragraph;
  RunFormats run;
};

// `properties` are w:pPr, or null.
ParagraphFormats ReadFormats(WordBuild& build, const Story& story, const WordStyle& style, const XML::Node* properties);
const WordStyle& FindStyle(const StyleSheet& styles, const XML::Node* properties);
// w:pPr, which counts at the start of a paragraph only, or where others stand before it.
const XML::Node* FindParagraphProperties(const XML::Node& paragraph);

}  // namespace qox::OOXML
