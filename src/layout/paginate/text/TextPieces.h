// A text that stands alone as glyphs, and where its ink is.
#pragma once

#include <vector>

#include "layout/paginate/core/PaginationRun.h"

namespace qox::Layout {

struct TextPiece {
  std::shared_ptr<FT::FreeTypeFace> face;
  std::vector<ShapedGlyph> glyphs;
  int32_t x;  // in 1/16 unit
};
std::vector<TextPiece> ShapeText(PaginationRun& run, const ResolvedFormat* format, StringRef text);
int32_t SumAdvances(std::span<const TextPiece> pieces);  // in 1/16 unit

// Where glyphs have ink, in units from the left end of the baseline; y grows downwards.
struct Ink {
  double left = 0, top = 0, right = 0, bottom = 0;
};
Ink MeasureInk(std::span<const TextPiece> pieces);

}  // namespace qox::Layout
