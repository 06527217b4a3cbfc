// The shapes of a document's pages, told in runs of pages that look alike.
#pragma once

#include <vector>

#include "base/values/Matrix2D.h"
#include "base/values/Rect.h"

namespace qox {
class JSONTextWriter;
}

namespace qox::SDF {

class Obj;

// From a page to the upright rectangle that has a corner of the box at its origin. With `flip`, y grows downwards
// there.
Matrix2D MakePageMatrix(const Rect& box, int quarter_turns, bool flip) noexcept;

struct PageShape {
  explicit PageShape(const Obj& page);  // a dictionary that has its boxes and rotation itself

  bool LooksLike(const PageShape& other) const noexcept;  // to 1/432 of a point

  Rect box;               // what is seen of the page
  int quarter_turns = 0;  // clockwise
};

// An array of objects: "i" is the number of the run's first page, from 1, "n" the number of pages, "w" and "h" the size
// of the upright page, "mtx" the six numbers of its matrix.
void WritePageGeometryRuns(const std::vector<PageShape>& pages, JSONTextWriter& out);

}  // namespace qox::SDF
