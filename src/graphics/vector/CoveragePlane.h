// A picture of covers, such as the shape of a transparency group, at its place on the page
#pragma once

#include "graphics/pixel/PixArray.h"
#include "graphics/vector/Scanline.h"

namespace qox::inline Geometry {

struct CoveragePlane {
  PixArray<uint8_t> covers;
  int32_t x = 0, y = 0;  // of its first pixel

  // The row at this y of the page, as one span that stays in the plane; false outside of it.
  bool GetRow(int32_t page_y, Scanline& row) const {
    const int64_t index = int64_t{page_y} - y;
    if (index < 0 || index >= covers.Height() || covers.Width() == 0) return false;
    row.Clear();
    row.SetY(page_y);
    row.AddView({x, covers.Width(), covers.Row(index)});
    return true;
  }
};

}  // namespace qox::inline Geometry
