// What the runs of a paragraph begin with, and what their styles add.
#pragma once

#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

struct RunFormats {
  RunProperties base;
  const RunProperties* style;  // of the paragraph's style alone
  // A weight or slant that both this style and the run's style state is none, unless it comes from further out.
  bool outer_bold = false, outer_italic = false, outer_complex_bold = false, outer_complex_italic = false;
  uint32_t paper = 0;
  bool is_formula = false;  // the paragraph has nothing else
};

void OverlayCharacterStyle(const WordStyle& style, const RunFormats& formats, RunProperties& run);
// With what w:rPr says, if there is one
RunProperties ReadRunFormat(const WordDocument& document, const RunFormats& formats, const XML::Node* properties);

}  // namespace qox::OOXML
