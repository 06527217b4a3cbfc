// Puts the blocks of a page into the order in which people read them: column after column.
#pragma once

#include <vector>

#include "text/layout/Blocks.h"

namespace qox::PDF::Text {

// Each flow is a column. With e_content_order there is one, as the content has it.
std::vector<Flow> OrderBlocks(std::vector<Block> blocks, uint32_t options);

}  // namespace qox::PDF::Text
