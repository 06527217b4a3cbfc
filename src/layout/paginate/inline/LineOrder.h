// Puts what stands in a line into the order in which it is drawn, from left to right.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "base/core/StringRef.h"

namespace qox::Layout {

struct LineItem {
  StringRef text;              // UTF-8; empty for a picture, a mark or anything else without text
  uint32_t index = 0;          // the caller's own
  bool right_to_left = false;  // given: the direction that the text was written in; returned: how it is to be shaped
};

// The items come in the order of reading. Texts that change their direction come back in several pieces.
std::vector<LineItem> OrderLine(std::span<const LineItem> items, bool right_to_left);

// The direction of a paragraph is that of its first letter, but for word processors, which state it.
bool BeginsRightToLeft(StringRef text);

}  // namespace qox::Layout
