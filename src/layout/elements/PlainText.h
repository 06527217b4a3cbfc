// What a paragraph says, for outlines and tables of contents: in one line, so that tabs and breaks are spaces.
#pragma once

#include <string>

#include "layout/elements/Paragraph.h"

namespace qox::Layout {

std::string GetPlainText(const Paragraph& paragraph);

// What one of its elements adds, with the spaces around it. These tabs and breaks stay.
std::string GetPieceOfText(const Element& element, StringRef kept);

}  // namespace qox::Layout
