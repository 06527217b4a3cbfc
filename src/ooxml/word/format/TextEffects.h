// Lines around letters, and what fills them, as programs since Word 2010 state them.
#pragma once

#include "ooxml/drawing/paint/FlowTheme.h"

namespace qox::OOXML {

// The colour of w14:textFill or w14:textOutline; 0: nothing is drawn. Nothing for fillings without a single colour.
// Lines have the first one of their gradient.
std::optional<uint32_t> ReadEffectColor(const XML::Node& effect, const FlowTheme& theme);

}  // namespace qox::OOXML
