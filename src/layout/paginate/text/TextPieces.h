// A text that stands alone as glyphs, and where its ink is.
#pragma once

#include <vector>

#include "layout/paginate/core/PaginationRun.h"
#include "layout/values/Fine.h"

namespace qox::Layout {

struct TextPiece {
  std::shared_ptr<FT::FreeTypeFace> face;
  std::vector<ShapedGlyph> glyphs;
  Fine x;
};
FeatureKey ChooseFeatures(const ResolvedFormat& format);  // of the font, as running text has them
std::vector<TextPiece> ShapeText(PaginationRun& run, const ResolvedFormat* format, StringRef text,
                                 FeatureKey features = kDefaultFeatures);
Fine SumAdvances(std::span<const TextPiece> pieces);

// Where glyphs have ink, in units from the left end of the baseline; y grows downwards.
struct Ink {
  double left = 0, top = 0, right = 0, bottom = 0;
};
Ink MeasureInk(std::span<const TextPiece> pieces);

}  // namespace qox::Layout
