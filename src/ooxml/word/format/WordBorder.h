// The lines around text, paragraphs, cells and pages.
#pragma once

#include "layout/borders/Border.h"
#include "ooxml/word/format/WordColors.h"

namespace qox::OOXML {

Layout::Border ReadBorder(const XML::Node& border, const WordColors& colors);

}  // namespace qox::OOXML
