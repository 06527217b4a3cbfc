/*
 * Builds the format of a run in layers: the paragraph's base, the character style over it, and the
 * run's own properties last.
 */
#include "ooxml/word/text/RunFormats.h"

namespace qox::OOXML {

void OverlayCharacterStyle(const WordStyle& style, const RunFormats& formats, RunProperties& run) {
  Overlay(run, style.run);
  const auto exclude = [&](std::optional<bool> RunProperties::*field, bool is_outer) {
    // Bold in both the paragraph's style and the run's style gives plain text, unless outer_bold
    // is set. The run's own w:b is laid over this later and still wins.
    if (!is_outer && (formats.style->*field).value_or(false) && (style.run.*field).value_or(false)) run.*field = false;
  };
  exclude(&RunProperties::bold, formats.outer_bold);
  exclude(&RunProperties::italic, formats.outer_italic);
  exclude(&RunProperties::complex_bold, formats.outer_complex_bold);
  exclude(&RunProperties::complex_italic, formats.outer_complex_italic);
}

RunProperties ReadRunFormat(const WordDocument& document, const RunFormats& formats, const XML::Node* properties) {
  RunProperties run = formats.base;
  if (!properties) return run;
  if (const WordStyle* style = document.styles.FindOfRun(*properties)) OverlayCharacterStyle(*style, formats, run);
  Overlay(run, ReadRunProperties(*properties, document.context));
  return run;
}

}  // namespace qox::OOXML
