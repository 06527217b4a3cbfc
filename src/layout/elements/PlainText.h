// What a paragraph says, for outlines and tables of contents: in one line, so that tabs and breaks are spaces.
#pragma once

#include <string>

#include "layout/elements/Paragraph.h"

namespace qox::Layout {

std::string GetPlainText(const Paragraph& paragraph);

}  // namespace qox::Layout
