// How paragraphs of old Word files look, as w:pPr.
#pragma once

#include "legacy/word/format/FormatSource.h"
#include "legacy/parts/WordNodes.h"

namespace qox::Legacy {

inline constexpr uint16_t kOlderList = 0xFFFE;  // the modifier that describes a number itself

// `is_style`: it is the format of a style, which has no style and leaves out what is usual.
void PutParagraphFormat(XML::Tree& tree, const XML::Node& properties, const FormatSource& source,
                        const ModifierLists& modifiers, size_t style, bool is_style = false);

}  // namespace qox::Legacy
