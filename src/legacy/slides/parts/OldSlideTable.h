// Tables of old slides are groups: rectangles for the cells, lines for their borders. Columns and rows lie between
// their edges.
#pragma once

#include "legacy/slides/text/OldSlideText.h"

namespace qox::Legacy {

void WriteSlideTable(XML::Tree& tree, const XML::Node& parent, const OfficeRecord& group,
                     const SlideTextSource& source);

}  // namespace qox::Legacy
