// The outline of a glyph as a path: see PathCode. y grows downwards.
#pragma once

#include <vector>

#include "graphics/vector/PathCodes.h"

struct FT_Outline_;

namespace qox::inline Geometry {

struct GlyphOutline {
  std::vector<uint8_t> codes;  // each part begins with a move and ends with a close
  std::vector<double> points;

  void Clear() noexcept {
    codes.clear();
    points.clear();
  }
};

// Appends an outline of FreeType's, in its own units. With `cubic_only`, quadratic curves become cubic ones.
// False when the outline is damaged.
bool AppendOutline(const FT_Outline_& outline, bool cubic_only, GlyphOutline& path);

}  // namespace qox::inline Geometry
