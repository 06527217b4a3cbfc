// What the glyphs of a Type 3 font tell of themselves. Each is a small page of content, which has to be read for it.
#pragma once

#include <optional>

#include "pdf/font/Font.h"

namespace qox::PDF {

// What the procedure of a glyph says first, in units of the font.
struct Type3GlyphMetrics {
  Point advance;
  Rect bbox;                // empty for a glyph with colours
  bool has_colors = false;  // else it is a stencil, for the colour of the text
};

std::optional<Type3GlyphMetrics> GetType3GlyphMetrics(const Font& font, uint32_t code);  // nothing when it says none
bool IsType3FontEmpty(const Font& font);                                                 // no glyph draws anything
Rect GetType3GlyphsBox(const Font& font);  // holds all glyphs, whatever the font says of its box

}  // namespace qox::PDF
