// Dots, commas and circles at the letters of a text, as Chinese, Japanese and Korean writers emphasize it.
#pragma once

#include <span>

#include "layout/drawing/ContentHandler.h"
#include "layout/styles/ResolvedFormat.h"

namespace qox::Layout {

// The pen is where the places of the glyphs count from, but for the shift, which is in 1/16 unit like these.
void DrawEmphasis(const ResolvedFormat& format, std::span<const ShapedGlyph> glyphs, int32_t shift,
                  iContentHandler& drawing);

}  // namespace qox::Layout
