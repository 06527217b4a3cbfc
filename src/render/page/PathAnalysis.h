// A path in pixels, put in order: every part begins with a move, rectangles are four lines, and what draws nothing is
// gone. Its score tells artwork from boxes and rules.
#pragma once

#include "render/page/PathHinter.h"

namespace qox::PDF {

struct PathAnalysis {
  std::vector<uint8_t> codes;
  std::vector<double> numbers;
  Rect box;
  int parts = 0;
  double score = 0;
  bool ends_conic = false;  // the last curve was a conic one

  bool IsArtwork() const noexcept { return score >= 5.3; }
  // With `closes_parts`, as fills see them.
  void Analyze(PathView path, const Matrix2D& matrix, bool closes_parts);
};

}  // namespace qox::PDF
