// Whether two pieces of text belong together, judged by their places and sizes.
#pragma once

#include "text/layout/Blocks.h"

namespace qox::PDF::Text {

// From the end of the left one to the beginning of the right one; where they overlap, minus the shared width.
double GapBetween(const Rect& a, const Rect& b) noexcept;

// Lines hold one size, with smaller digits. The number of a footnote is raised, and may be much smaller than its text.
bool HaveLikeSizes(const Run& a, const Run& b) noexcept;

// Below zero when `b` may go on with the line of `a`, or `a` with that of `b`: the lower, the better.
double ScoreJoin(const Run& a, const Run& b, uint32_t options) noexcept;

// The line becomes part of the other one when it goes on with it, or fits between two of its runs.
bool JoinLine(Line& line, Line& other, uint32_t options);

// The line may be the next one of the block, as far as these two decide that.
bool CanFollow(const Block& block, const Block& next, uint32_t options) noexcept;

}  // namespace qox::PDF::Text
