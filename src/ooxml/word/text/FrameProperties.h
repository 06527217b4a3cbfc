// Where a frame of text stands, as w:framePr states it: that of the paragraph's style first, the paragraph's own over
// it.
#pragma once

#include "ooxml/word/format/StyleSheet.h"

namespace qox::OOXML {

struct FrameProperties {
  std::optional<XML::Emu> width, height, x, y, beside, around;  // the last two: how far text keeps away
  std::optional<XML::Token> x_alignment, y_alignment, x_anchor, y_anchor, wrap, height_rule, letter;

  bool IsPositioned() const;  // else the text stands where it would without
  bool IsSame(const FrameProperties& other) const;
};

FrameProperties ReadFrame(const StyleSheet& styles, const XML::Node& frame);

}  // namespace qox::OOXML
