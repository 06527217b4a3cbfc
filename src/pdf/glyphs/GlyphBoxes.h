// Where text has its ink. The boxes of outlines are much tighter than what fonts say of their characters.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "graphics/vector/Quad.h"
#include "pdf/content/Element.h"

namespace qox::PDF {

struct PlacedGlyph {
  uint32_t code, offset;  // and where it begins in the element's text
  Quad quad;              // around its outline, where the element's CTM leads to; without one, as a blank, the cell
  Quad cell;              // its advance and the height of its font, as the text of pages has it
};

// One for each character of shown text
void PlaceGlyphs(const Element& text, std::vector<PlacedGlyph>& glyphs);
// All outlines with their strokes, in the same space. None when there is nothing to see, whatever the text is painted
// with.
std::optional<Rect> GetInkBox(const Element& text);

// How far the characters of a font may reach above its baseline and below it, at size 1
struct FontHeight {
  double ascent, descent;  // the latter below 0
};
FontHeight GetFontHeight(const Font& font);

}  // namespace qox::PDF
