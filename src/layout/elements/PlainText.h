// What a paragraph says, for outlines and tables of contents: in one line, so that tabs and breaks are spaces,
// unless they are to be kept.
#pragma once

#include <string>

#include "layout/elements/Paragraph.h"

namespace qox::Layout {

std::string GetPlainText(const Paragraph& paragraph, StringRef kept = {});

}  // namespace qox::Layout
