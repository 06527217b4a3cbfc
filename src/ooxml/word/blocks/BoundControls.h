// Content controls whose text stands in the data of the document: custom XML, or what it says of itself.
#pragma once

#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

// The innermost one around the run whose data can be read; null: there is none, so the run keeps its text.
const XML::Node* FindBoundControl(WordBuild& build, const XML::Node& run);

// For the first run of the control; later ones get none.
std::optional<BoundText> TakeBoundText(WordBuild& build, const XML::Node& control);

}  // namespace qox::OOXML
