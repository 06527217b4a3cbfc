// Dots, commas and circles at the letters of a text, as Chinese, Japanese and Korean writers emphasize it.
#pragma once

#include <span>

#include "graphics/font/TextShaper.h"
#include "layout/drawing/ContentHandler.h"
#include "layout/styles/ResolvedFormat.h"
#include "layout/values/Fine.h"

namespace qox::Layout {

bool HasMarksBelow(const ResolvedFormat& format);        // as Chinese text from the mainland has its dots
double GetEmphasisHeight(const ResolvedFormat& format);  // more room for the line, in units; 0: there are no marks

// The pen is where the places of the glyphs count from, but for the shift.
void DrawEmphasis(const ResolvedFormat& format, std::span<const ShapedGlyph> glyphs, Fine shift,
                  iContentHandler& drawing);

}  // namespace qox::Layout
