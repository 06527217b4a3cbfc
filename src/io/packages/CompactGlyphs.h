// The outlines of a compact font (CTF), made into the glyf table of a TrueType font.
//
// A record is the number of contours; for each contour its number of points (one less for the first); a flag byte a
// point, 0x80: off the curve, the rest: how the distance from the point before is stored; these distances; how many
// numbers the instructions begin by pushing and how long they are after that. Numbers and instructions have streams of
// their own. 0x7FFF instead of the number of contours stands before it and the bounding box, which else is that of the
// points. A composite glyph begins with -1 and its bounding box and stores its parts as TrueType does.
#pragma once

#include "io/packages/FontBytes.h"

namespace qox::Filters {

struct GlyphTable {
  FontBytes data;
  std::vector<uint32_t> offsets;  // where each glyph begins, and the end
};

GlyphTable RebuildGlyphs(FontReader records, FontReader pushes, FontReader code, uint32_t num_glyphs);

}  // namespace qox::Filters
