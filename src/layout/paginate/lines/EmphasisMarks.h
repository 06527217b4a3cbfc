// Marks above or below each letter, which stress a text.
#pragma once

#include <span>

#include "graphics/font/TextShaper.h"
#include "layout/drawing/ContentHandler.h"
#include "layout/styles/ResolvedFormat.h"

namespace qox::Layout {

// Dots of Chinese text from the mainland are below it.
bool StandsBelow(const ResolvedFormat& format);
double GetEmphasisHeight(const ResolvedFormat& format);  // more room for the line, in units; 0: there are no marks

// As GlyphRun has them. The pen is on the baseline.
void DrawEmphasis(const ResolvedFormat& format, std::span<const ShapedGlyph> glyphs, int32_t shift,
                  iContentHandler& drawing);

}  // namespace qox::Layout
