// Outlines with fewer operators: for readers that refuse glyphs with too many.
#pragma once

#include <cstdint>

#include "graphics/font/GlyphPath.h"

namespace qox::PDF::Fnt {

// Long chains of short lines become curves; when that is not enough, small parts go, then short pieces. Curves of the
// outline must be cubic. What can't be spared stays, so the result may still have more than `limit` operators.
GlyphOutline ReduceOutline(const GlyphOutline& outline, uint32_t limit);

}  // namespace qox::PDF::Fnt
