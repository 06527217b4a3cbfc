// Runs of glyphs as text. The markup names glyphs where the text alone doesn't tell them:
//
//   <Glyphs UnicodeString="office" Indices=";(3:1)193,50;;"/>
//
// An entry a glyph: how many characters stand for how many glyphs, the glyph, how far the next one is, and how far it
// stands beside its place, in hundredths of the font size. What is left out is as the font has it.
#pragma once

#include "convert/xps/paths/XpsShape.h"

namespace qox::XPS {

struct GlyphText {
  XpsShape shape;  // without operators when there are no glyphs
  Rect bounds;     // in the place's output
};
GlyphText MakeGlyphText(const XML::Node& glyphs, const XpsPlace& place, XpsRun& run);

}  // namespace qox::XPS
