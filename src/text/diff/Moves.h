// Text that stands elsewhere in the other document: first it shows as gone here and new there.
#pragma once

#include "text/diff/Differences.h"

namespace qox::PDF::Text {

// Finds text that slid over the end of a page, so that footers and headers, which stayed in their places, lie on its
// other side now. Its two differences are marked as moved. The result has what changed within each move.
std::vector<std::vector<Difference>> FindMoves(const ComparedText& a, const ComparedText& b,
                                               std::vector<Difference>& differences, bool styles);

// Adds differences of the kind "move" for what lies between text that is gone and text that is new, when both share a
// word and stand far from each other on the same page.
void AddExtraMoves(const ComparedText& a, const ComparedText& b, std::vector<Difference>& differences);

}  // namespace qox::PDF::Text
