// The lines around text, paragraphs, cells and pages.
#pragma once

#include "layout/borders/Border.h"
#include "ooxml/word/format/WordColors.h"

namespace qox::OOXML {

// `relief`: the colour of lines that look raised or lowered, where the file leaves it to the reader.
Layout::Border ReadBorder(const XML::Node& border, const WordColors& colors, uint32_t relief = 0xFF000000);

}  // namespace qox::OOXML
