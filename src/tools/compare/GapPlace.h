// Where something is missing: a bar between two letters, or above or below a line.
#pragma once

#include <optional>

#include "text/diff/ComparedText.h"

namespace qox::PDF {

struct GapPlace {
  uint32_t page;  // in the list of pages
  Quad bar;
};

// What only `text` has, in `part`, would stand at this unit of `other`, between two lines when it is whole lines.
// Nothing when the other text is empty.
std::optional<GapPlace> FindGapPlace(const Text::ComparedText& text, Text::Span part, const Text::ComparedText& other,
                                     size_t unit, bool is_whole_lines);

}  // namespace qox::PDF
