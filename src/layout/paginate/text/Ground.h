// What colour lies below a text.
#pragma once

#include "layout/elements/Paragraph.h"
#include "layout/paginate/core/ResolvedStyles.h"

namespace qox::Layout {

// That of the paragraph, or of the nearest of the cells, tables and boxes around it; 0 on the bare page.
uint32_t FindGround(const Paragraph& paragraph, ResolvedStyles& styles);

}  // namespace qox::Layout
