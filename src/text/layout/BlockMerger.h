// Joins the blocks of a page that belong together though the content has them apart: pieces of a line, then lines of a
// paragraph. Whoever draws first can't know what comes later.
#pragma once

#include <atomic>
#include <vector>

#include "text/layout/Blocks.h"

namespace qox::PDF::Text {

void MergeBlocks(std::vector<Block>& blocks, uint32_t options, const std::atomic<bool>* cancel);

}  // namespace qox::PDF::Text
