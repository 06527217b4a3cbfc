// Finds the places where only one of two pages has something, from a picture of both.
#pragma once

#include <vector>

#include "tools/compare/VisualDiff.h"

namespace qox::PDF {

struct DifferentAreas {
  std::vector<Rect> a, b;  // on the page, around what only the first one has, and only the second one
};

DifferentAreas FindDifferentAreas(Page page, const VisualDiffOptions& options);

}  // namespace qox::PDF
