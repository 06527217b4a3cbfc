// The text of a page as a tree: paragraphs, tables with rows and cells, recognized zones, lines.
#pragma once

#include <string>

#include "text/page/PageText.h"

namespace qox::PDF::Text {

// A list of objects with a "tag" and mostly "kids". A line has its text as "range": where each stretch of it begins and
// ends in the text of the page, with the zones that stand between them.
std::string WriteStructure(const PageText& text, bool with_cell_boxes = false);

}  // namespace qox::PDF::Text
