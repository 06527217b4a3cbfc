// Finds tables that nothing says of: text that the content has row by row, in cells that stand below each other.
#pragma once

#include <vector>

#include "text/layout/Blocks.h"

namespace qox::PDF::Text {

struct FoundTable {
  std::vector<std::vector<Block>> rows;
  Rect box;
};

// Takes their text out of the blocks, which are in the order of the content.
std::vector<FoundTable> TakeTables(std::vector<Block>& blocks);

}  // namespace qox::PDF::Text
