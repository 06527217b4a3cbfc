// Signs that grow with what they belong to, as no letter of a font does. Each is a path that begins at the upper left
// corner of its place.
#pragma once

#include "base/core/StringRef.h"
#include "layout/drawing/Shape.h"

namespace qox::Layout {

struct SignSize {
  Unit em;             // the font size, which gives the thickness of lines
  Unit width, height;  // of the place
  uint32_t color;
};

// How wide a bracket is, as a part of the font size; 0 for signs that stay letters.
double GetBracketWidth(StringRef sign);
std::shared_ptr<Shape> DrawBracket(StringRef sign, const SignSize& size);

// How far the sign of a root reaches to the left of what stands under it
constexpr double kRootWidth = 0.61;
// `size` is that of what stands under the sign, and the path begins there.
std::shared_ptr<Shape> DrawRootSign(const SignSize& size);

// How high a brace, an arrow or a wide accent is over or under its base; 0 for signs that stay letters.
double GetCoverHeight(StringRef sign);
std::shared_ptr<Shape> DrawCover(StringRef sign, const SignSize& size);

std::shared_ptr<Shape> MakeLines(const SignSize& size, double thickness = 0.07);  // without a path

}  // namespace qox::Layout
